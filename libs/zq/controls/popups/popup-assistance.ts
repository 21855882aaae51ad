import { AgentUtils } from 'zqs/zqcore-base';
import { type FocusRegion, focusRegions } from 'zqs/zqfocusregions';
import { FocusUtils } from 'zqs/zqfocusutils';
import { PopupLiveRegion } from './live-region';
import { PopupSkipLink } from './skip-link';

/** What the assistance needs of a popup. */
interface AssistedPopup {
  close(): void;
  GetFocusElement(): HTMLElement;
  getTranslatedString(key: string): string;
}

interface Surroundings {
  /** The id of the popup. */
  id: string;
  content: HTMLElement;
  launcher?: HTMLElement;
  /** Whether the focus stays where it was when the popup opened. */
  isFocusOutside: boolean;
}

/**
 * Helps people who don't see an open popup, or have no pointer, into it and out again: it stands far from its launcher
 * in the page. On phones there are links for that, which only a screen reader finds, elsewhere the key F6.
 */
export class PopupAssistance {
  /** Stands beside the launcher and leads into the popup. */
  readonly #enterLink?: PopupSkipLink;
  /** Stands in the popup and closes it. */
  readonly #closeLink?: PopupSkipLink;
  readonly #liveRegion?: PopupLiveRegion;
  readonly #region: FocusRegion;

  constructor(popup: AssistedPopup, { id, content, launcher, isFocusOutside }: Surroundings) {
    this.#region = {
      element: content,
      focus: () => FocusUtils.focusFirstTabStop(content) !== undefined,
    };
    focusRegions.register(this.#region);

    const { ANDROID, IOS } = AgentUtils.OS;
    const { os } = AgentUtils.getAgentInfo();
    if (os === ANDROID || os === IOS) {
      const addLink = (sibling: HTMLElement, key: string, callback: () => void, insertBefore = false) =>
        new PopupSkipLink(sibling, popup.getTranslatedString(key), callback, `${id}_${key}`, {
          insertBefore,
          preventKeyEvents: true,
        });
      if (launcher) this.#enterLink = addLink(launcher, 'enterLink', () => popup.GetFocusElement().focus());
      this.#closeLink = addLink(content, 'closeLink', () => popup.close(), true);
    } else if (isFocusOutside && FocusUtils.getFirstTabStop(content)) {
      this.#liveRegion = new PopupLiveRegion();
      this.#liveRegion.announce(popup.getTranslatedString('enterHint'));
    }
  }

  getCloseLink(): HTMLElement | undefined {
    return this.#closeLink?.getLink();
  }

  /** Whether the event belongs to the link beside the launcher. */
  isOnEnterLink(event: Event): boolean {
    return event.target instanceof Node && Boolean(this.#enterLink?.getLink().contains(event.target));
  }

  destroy(): void {
    focusRegions.unregister(this.#region);
    this.#enterLink?.destroy();
    this.#closeLink?.destroy();
    this.#liveRegion?.destroy();
  }
}
