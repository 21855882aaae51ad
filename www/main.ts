/*
 * Starts the page: waits for the document, switches to the user's language, then binds the menu
 * and the screens to the root container.
 */
import ko from 'knockout';
import 'zqs/theme/brevin.css';
import 'leaflet/dist/leaflet.css';
import 'leaflet.markercluster/dist/MarkerCluster.Default.css';
import './css/app.css';
import 'zqs/zqbindings';
import { whenDocumentReady } from 'zqs/zqbootstrap';
import { Config } from 'zqs/zqconfig';
import 'zqs/zqmodule';
import 'virtual:page-modules';
import { setLanguage } from './language';
import './messages';
import { loadPhoneBridge } from './phone';
import { menuConfig, moduleConfig } from './session';

await whenDocumentReady();
// A language that fails to load gives way to English; should that fail too, nothing below runs and
// the page stays unbound.
await setLanguage(Config.getLocale());
ko.applyBindings({ menuConfig, moduleConfig }, document.getElementById('root-container') as HTMLElement);
loadPhoneBridge();
