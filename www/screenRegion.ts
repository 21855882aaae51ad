import ko from 'knockout';
import type { ModuleConfig } from 'zqs/zqmodule';
import { type LostPlace, makeLostScreen } from './components/notices/lostScreen';
import { focusScreen } from './focusScreen';

/** Milliseconds within which a second tap belongs to the first. */
export const DOUBLE_TAP = 400;

/** The second of two quick taps is not meant for what has come to light meanwhile. */
export function ignoreSecondTap(screen: Element): void {
  screen.animate({ pointerEvents: ['none', 'none'] }, DOUBLE_TAP);
}

/** What the router wants to hear of a screen. */
interface Listener {
  attached?(info: { element: Element }): void;
}

/** Tells a region of the page what to show: the screen that is wanted, or that it could not be loaded. */
export class ScreenRegion {
  readonly config: ko.Computed<ModuleConfig>;
  readonly #wanted: ko.PureComputed<ModuleConfig>;
  /** The screen that could not be loaded. It counts as long as no other is wanted. */
  readonly #lost = ko.observable<ModuleConfig | undefined>();

  constructor(getWanted: () => ModuleConfig, getPlace: () => LostPlace) {
    this.#wanted = ko.pureComputed(() => {
      const config = getWanted();
      const listener = config.lifecycleListener as Listener | undefined;
      const attached = (info: { element: Element }) => {
        listener?.attached?.(info);
        ignoreSecondTap(info.element);
      };
      const failed = () => this.#lost(this.#wanted.peek());
      return {
        ...config,
        lifecycleListener: { ...listener, attached, transitionCompleted: focusScreen, failed },
      };
    });
    this.config = ko
      .pureComputed(() => {
        const config = this.#wanted();
        return config === this.#lost() ? makeLostScreen(getPlace(), this.showAgain) : config;
      })
      // A state that has to make its router first has no screen for a moment, in which the old one stays.
      .extend({ deferred: true });
  }

  /** Tries once more to load a screen that is wanted and could not be loaded. */
  showAgain = (): void => {
    this.#lost(undefined);
  };
}
