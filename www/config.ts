import ko from 'knockout';
import { Launcher } from './launcher';
import type { Organization } from './services/records';

/** Observed, since screens show which one is chosen. */
const organization = ko.observable<Organization>({ id: '', name: '' });

/**
 * The app's settings. The addresses take the server of the sign-in, so this module is loaded only after a
 * launcher exists, and on demand: importing it statically from a page would load it too early.
 */
const config = {
  ASSOCIATIONS_URL: `${Launcher.HOST}${Launcher.QUILLON_PREFIX}/associations`,
  DATASETS_URL: `${Launcher.HOST}${Launcher.QUILLON_PREFIX}/dataSets`,
  /** The images of records stand below this address, at the paths that the records name. */
  IMAGES_URL: `${Launcher.HOST}${Launcher.QUILLON_PREFIX}`,
  /** Bytes. */
  DEFAULT_ASSET_TYPE_IMAGE_LIMIT: 1024 * 1024,
  /** Incidents on one page of a search. */
  FETCH_SIZE: 15,
  IMAGE_TYPES: ['image/png', 'image/jpeg', 'image/gif', 'image/svg+xml'],
  /** As the date library writes it. */
  TIME_DISPLAY_FORMAT: 'lll',
  /** The organization chosen on the organizations screen. */
  get ORG(): Organization {
    return organization();
  },
  set ORG(chosen: Organization) {
    organization(chosen);
  },
  iotAppId: '',
};

export default config;
