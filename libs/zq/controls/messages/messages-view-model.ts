/*
 * Shows a container while it has messages and hides it when the last one has gone, in the flow of
 * the page or, with a position, through MessagesOverlay. A MutationObserver on the children starts
 * this, as do changes of position and display. The messages' own events bubble up to the
 * container, where they are animated, announced and at last lead to removal. Both ways of showing
 * end in _showMessages and _hideMessages, which also join and leave the F6 regions and the live
 * region, so announcements are made only in between.
 */
import { AnimationUtils, type EffectDescription } from 'zqs/zqanimation';
import { COMPLETE_CLASS } from 'zqs/zqattributes';
import { Components } from 'zqs/zqcomponentcore';
import type { CompositeContext } from 'zqs/zqcomposite';
import { Context } from 'zqs/zqcontext';
import { AgentUtils } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import {
  type FocusRegion,
  focusRegions,
  PopupLiveRegion,
  type PopupPosition,
  PositionUtils,
} from 'zqs/zqpopupcore';
import { getPressedKey } from 'zqs/zqpressedkey';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { Translations } from 'zqs/zqtranslation';
import type { MessageRecord } from './message-types';
import { getCategoryText } from './message-view-model';
import { MessagesOverlay } from './messages-overlay';
import type { MessagesProps } from './zqmessages';

type MessageElement = HTMLElementTagNameMap['zq-message'];
type Display = NonNullable<MessagesProps['display']>;

interface DisplayTheme {
  position: PopupPosition;
  animation: { open: EffectDescription; close: EffectDescription };
}

const AT_TOP = { vertical: 'top' } as const;

/** What holds where the theme says nothing. */
const _DEFAULTS: Record<Display, DisplayTheme> = {
  general: {
    position: {
      my: { ...AT_TOP, horizontal: 'center' },
      at: { ...AT_TOP, horizontal: 'center' },
      of: 'window',
    },
    animation: { open: { effect: 'expand' }, close: { effect: 'collapse' } },
  },
  notification: {
    position: { my: { ...AT_TOP, horizontal: 'end' }, at: { ...AT_TOP, horizontal: 'end' }, of: 'window' },
    animation: { open: { effect: 'fadeIn' }, close: { effect: 'fadeOut' } },
  },
};

/** Shows messages in the flow of the page or floating above it, and leads the user to them and back. */
export class MessagesViewModel implements FocusRegion {
  static readonly _DEFAULTS = _DEFAULTS;
  readonly element: HTMLElement;
  readonly #properties: MessagesProps;
  readonly _messagesContainerId: string;
  readonly #overlay: MessagesOverlay;
  readonly #observer = new MutationObserver(() => this.#followMessages());
  #liveRegion?: PopupLiveRegion;

  constructor(context: CompositeContext<MessagesProps>) {
    this.element = context.element;
    this.#properties = context.properties;
    this._messagesContainerId = `${context.uniqueId}_messages`;
    // #followMessages opens only what is hidden, so without this the first messages would not go
    // through #show.
    this.element.hidden = true;
    this.#overlay = new MessagesOverlay(this.element, {
      // Worked out at each call, so a changed position counts at the next placing. The theme's
      // position goes along as the second argument.
      getPosition: () =>
        PositionUtils.coerceToTorvik(this.#properties.position, this.#getTheme(this.#display).position),
      show: () => this._showMessages(),
      hide: () => this._hideMessages(),
    });
  }

  // The life of the element

  bindingsApplied(): void {
    const container = this.#container;
    container.addEventListener('zqAnimateStart', (event) => this.#handleAnimation(event as CustomEvent));
    container.addEventListener('zqOpen', (event) => this.#handleOpen(event));
    // Before the page hears of it, which may take the message away at once.
    container.addEventListener('zqClose', (event) => this.#leadFocusOn(event as CustomEvent), true);
    container.addEventListener('zqClose', (event) => this.#handleClose(event));
    this.#observer.observe(container, { childList: true });
    this.#followMessages();
  }

  connected(): void {
    if (!this.element.hidden) this.#joinPage();
  }

  /** An element that is only moved stays where it is on the way of F6. */
  disconnected(): void {
    // A move takes the element out and puts it in again within one task, so by the time the
    // microtask runs, it is connected again and keeps its region.
    queueMicrotask(() => this.element.isConnected || this.#leavePage());
  }

  #joinPage(): void {
    this.#liveRegion ??= new PopupLiveRegion();
    focusRegions.register(this);
  }

  #leavePage(): void {
    focusRegions.unregister(this);
    this.#liveRegion?.destroy();
    this.#liveRegion = undefined;
  }

  propertyChanged({ property, updatedFrom }: { property: string; updatedFrom?: string }): void {
    if (updatedFrom === 'internal') return;
    // From one position to another, placing anew is enough. When a position first comes or goes
    // away, the messages change between page and overlay, which takes hiding and showing.
    if (property === 'position' && this.#overlay.isOpen() && this.#properties.position) this._refresh();
    else if (property === 'position' || property === 'display') this.#showAnew();
  }

  /** Closes the messages that the filter finds. Default: all. */
  closeAll(filter: (message: MessageRecord) => boolean = () => true): void {
    // The list is a copy, so messages that are removed while closing don't disturb the loop. One
    // without a record is filtered as an empty one.
    const wanted = this.#getMessages().filter(({ message }) => filter(message ?? {}));
    for (const element of wanted) this.#closeWhenReady(element);
  }

  /** A message that has just come into the page can't close before it is complete. */
  async #closeWhenReady(element: MessageElement): Promise<void> {
    if (!element.classList.contains(COMPLETE_CLASS)) {
      await Context.getContext(element).getBusyContext().whenReady();
      if (!element.isConnected) return;
    }
    element.close();
  }

  /** Closes the message of a record; an equal one is another. */
  close(message: MessageRecord): void {
    this.closeAll((other) => other === message);
  }

  // Showing and hiding

  _showMessages(): void {
    if (!this.element.hidden) return;
    this.element.hidden = false;
    Components.subtreeShown(this.#container);
    // The live region has to exist before the announcement, which is dropped without it.
    this.#joinPage();
    this.#announce(`ariaLiveRegion.navigationTo${isPhone() ? 'Touch' : 'Keyboard'}`);
  }

  _hideMessages(): void {
    if (this.element.hidden) return;
    this.element.hidden = true;
    Components.subtreeHidden(this.#container);
    this.#leavePage();
  }

  _refresh(): void {
    this.#overlay.refresh();
  }

  /** Messages come and go also by the bindings of the page. */
  #followMessages(): void {
    const hasMessages = this.#getMessages().length > 0;
    if (hasMessages && this.element.hidden) this.#show();
    else if (!hasMessages) this.#hide();
  }

  #show(): void {
    this.#showLook();
    if (this.#properties.position) this.#overlay.open();
    else this._showMessages();
  }

  #hide(): void {
    // Asks the overlay and not the position, which may have changed already when #showAnew comes
    // here. The overlay calls _hideMessages on its way.
    if (this.#overlay.isOpen()) this.#overlay.close();
    else this._hideMessages();
  }

  #showAnew(): void {
    this.#hide();
    this.#followMessages();
  }

  #showLook(): void {
    const { classList } = this.element;
    classList.remove('zq-messages-general', 'zq-messages-notification', 'zq-messages-inline');
    classList.add(this.#properties.position ? `zq-messages-${this.#display}` : 'zq-messages-inline');
  }

  get #display(): Display {
    return this.#properties.display ?? 'general';
  }

  get #container(): HTMLElement {
    // By its class, since the element may be out of the page.
    return this.element.querySelector<HTMLElement>('.zq-messages-container')!;
  }

  #getMessages(): MessageElement[] {
    return [...this.#container.children].filter((child): child is MessageElement => {
      if (child.localName === 'zq-message') return true;
      if (child.localName !== 'zq-bind-if') {
        Logger.error(
          `Torvik zq-messages: can contain only zq-message children in its default slot. Found <${child.tagName}> instead.`,
        );
      }
      return false;
    });
  }

  #isOwn(event: Event): event is Event & { target: MessageElement } {
    // A message may hold others in its detail, whose events bubble up to here, too.
    return (event.target as Element).parentElement === this.#container;
  }

  // What happens to the messages

  #getTheme(display: Display): DisplayTheme {
    const theme = ThemeUtils.parseJSONFromFontFamily<Partial<Record<Display, DisplayTheme>>>(
      'zq-messages-option-defaults',
    )?.[display];
    const defaults = _DEFAULTS[display];
    // The animation is merged by its own keys: a notification theme that gives just open keeps
    // fadeOut for close. A position from the theme replaces the default as a whole.
    return { ...defaults, ...theme, animation: { ...defaults.animation, ...theme?.animation } };
  }

  /** The theme gives messages among others another way to come and go than those that stand alone. */
  async #handleAnimation(
    event: CustomEvent<{ action: 'open' | 'close'; endCallback(): void }>,
  ): Promise<void> {
    if (!this.#isOwn(event)) return;
    const { action, endCallback } = event.detail;
    // Ahead of the check below, so the messages come to the front also when the page does the
    // animation itself.
    if (action === 'open') this.#overlay.bringToFront();
    if (event.defaultPrevented) return;
    event.preventDefault();
    await this._animateMessageAction(event.target, action);
    endCallback();
  }

  async _animateMessageAction(message: HTMLElement, action: 'open' | 'close'): Promise<void> {
    // Messages in the flow of the page move as general ones do, whatever display says.
    const display = this.#properties.position ? this.#display : 'general';
    const effects = [this.#getTheme(display).animation[action]].flat();
    const run = AnimationUtils as unknown as Record<
      string,
      (element: HTMLElement, options: object) => Promise<void>
    >;
    // One effect after another, not together. An entry that names no effect, or one that
    // AnimationUtils doesn't have as its own, is passed over.
    for (const options of effects) {
      const { effect = '' } = Object(options) as { effect?: string };
      if (Object.hasOwn(run, effect)) await run[effect](message, Object(options));
    }
  }

  #handleOpen(event: Event): void {
    if (!this.#isOwn(event)) return;
    // A record with severity "fatal" and summary "Disk full." is read out with the word for
    // "error" and the summary "Disk full". A category in the record goes before that word.
    const { summary, detail, severity, category } = event.target.message ?? {};
    this.#announce('ariaLiveRegion.newMessage', {
      category: category || getCategoryText(!severity || severity === 'fatal' ? 'error' : severity),
      // The text goes on with a full stop of its own.
      summary: (summary ?? '').replace(/[.。]\s*$/, ''),
      detail: detail || this.#getText('ariaLiveRegion.noDetail'),
    });
    this._refresh();
  }

  /** Who closes a message goes on to another one, and from the last one back. */
  #leadFocusOn(event: CustomEvent<{ originalEvent?: Event } | null>): void {
    if (!this.#isOwn(event)) return;
    // The closing message is still a child, since this runs in the capture phase, ahead of
    // #handleClose. From place 2 the focus goes to 1; at place 0 there is nothing at -1, so the
    // one at 1 takes over.
    const messages = this.#getMessages();
    const place = messages.indexOf(event.target);
    const neighbour = messages[place - 1] ?? messages[place + 1];
    // A message that closes by its timer has no originalEvent and doesn't draw the focus to its
    // neighbour.
    if (neighbour && event.detail?.originalEvent) {
      neighbour.querySelector<HTMLElement>('.zq-message-category')?.focus();
    }
    if (!neighbour && event.target.contains(document.activeElement)) focusRegions.togglePreviousFocus(this);
  }

  #handleClose(event: Event): void {
    // When the page prevents the event, the message stays until the page removes it, which the
    // observer then sees.
    if (event.defaultPrevented || !this.#isOwn(event)) return;
    event.target.remove();
    if (this.#getMessages().length > 0) this._refresh();
    else this.#hide();
  }

  // The region that F6 leads to

  focus(): boolean {
    // The first message stands for the region. False tells the caller that there was none or that
    // it couldn't take the focus.
    const category = this.#container.querySelector<HTMLElement>('.zq-message-category');
    category?.focus();
    // It may be on a hidden tab.
    const isFocused = category !== null && category === document.activeElement;
    if (isFocused && !isPhone()) this.#announce('ariaLiveRegion.navigationFromKeyboard');
    return isFocused;
  }

  /** Escape leads back to where the user was, unless it has closed a message. */
  readonly handleKeydown = (event: KeyboardEvent) => {
    if (!event.defaultPrevented && getPressedKey(event) === 'Escape')
      focusRegions.togglePreviousFocus(this, event);
  };

  // Texts

  readonly label = () => this.#getText('labelLandmark');

  #announce(key: string, parameters?: Record<string, string>): void {
    this.#liveRegion?.announce(this.#getText(key, parameters));
  }

  #getText(key: string, parameters: Record<string, string> = {}): string {
    // Walks down the page's texts by the parts of the key: "ariaLiveRegion.noDetail" looks for
    // ariaLiveRegion, then for noDetail in it. Object() turns a missing step into an empty object,
    // so the walk ends in undefined instead of throwing. An empty text counts as missing and gives
    // way to the toolkit's.
    let own: unknown = this.#properties.translations;
    for (const name of key.split('.')) {
      own = Object.hasOwn(Object(own), name) ? (own as Record<string, unknown>)[name] : undefined;
    }
    if (typeof own === 'string' && own) return Translations.applyParameters(own, parameters);
    return Translations.getTranslatedString(`zq-zqMessages.${key}`, parameters);
  }
}

function isPhone(): boolean {
  const { IOS, ANDROID } = AgentUtils.OS;
  return ([IOS, ANDROID] as string[]).includes(AgentUtils.getAgentInfo().os);
}
