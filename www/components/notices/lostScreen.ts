import ko from 'knockout';
import type { ModuleConfig } from 'zqs/zqmodule';
import { Translations } from 'zqs/zqtranslation';
import { focusScreen } from '../../focusScreen';
import { hasNewVersion } from '../../newVersion';
import { appPage } from '../../reloadPage';
import './loadNotice';
import view from './lostScreen.html?raw';

/** Where the lost screen was to stand: before the sign-in, in the whole page with the menu, or within another screen. */
export type LostPlace = 'sign-in' | 'screen' | 'part';

/** Stands in the place of a screen that could not be loaded. */
class LostScreen {
  readonly loading = ko.observable(true);
  readonly failure = ko.observable('');
  readonly retryText = ko.observable('tryAgain');

  constructor(
    readonly place: LostPlace,
    private readonly showAgain: () => void,
  ) {
    this.#explain();
  }

  /** The files of an older version are gone for good, whatever the connection. */
  async #explain(): Promise<void> {
    const isOld = await hasNewVersion();
    if (isOld) this.retryText('loadNewVersion');
    this.failure(this.getText(isOld ? 'newVersion' : 'loadFailed'));
    this.loading(false);
  }

  getText(key: string): string {
    return Translations.getTranslatedString(key);
  }

  showNav = async (): Promise<void> => (await import('../../app')).default.showNavigation();

  retry = (): void => {
    this.failure('');
    if (this.retryText.peek() === 'loadNewVersion') appPage.update();
    else this.showAgain();
  };
}

/** @param showAgain asks for the lost screen once more */
export function makeLostScreen(place: LostPlace, showAgain: () => void): ModuleConfig {
  return {
    view,
    viewModel: new LostScreen(place, showAgain),
    lifecycleListener: { transitionCompleted: focusScreen },
  };
}
