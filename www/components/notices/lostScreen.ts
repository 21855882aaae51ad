import ko from 'knockout';
import type { ModuleConfig } from 'zqs/zqmodule';
import { Translations } from 'zqs/zqtranslation';
import { focusScreen } from '../../focusScreen';
import './loadNotice';
import view from './lostScreen.html?raw';

/** Stands in the place of a screen that could not be loaded. */
class LostScreen {
  readonly loading = ko.observable(false);
  readonly failure = ko.observable(this.getText('loadFailed'));

  constructor(
    /** Only then is there a menu to go on with. */
    readonly loggedIn: boolean,
    private readonly showAgain: () => void,
  ) {}

  getText(key: string): string {
    return Translations.getTranslatedString(key);
  }

  showNav = async (): Promise<void> => (await import('../../app')).default.showNavigation();

  retry = (): void => {
    this.failure('');
    this.loading(true);
    this.showAgain();
  };
}

/** @param showAgain asks for the lost screen once more */
export function makeLostScreen(loggedIn: boolean, showAgain: () => void): ModuleConfig {
  return {
    view,
    viewModel: new LostScreen(loggedIn, showAgain),
    lifecycleListener: { transitionCompleted: focusScreen },
  };
}
