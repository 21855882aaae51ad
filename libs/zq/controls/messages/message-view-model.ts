import ko from 'knockout';
import { AnimationUtils, type EffectDescription } from 'zqs/zqanimation';
import type { CompositeContext } from 'zqs/zqcomposite';
import { Config } from 'zqs/zqconfig';
import { DomUtils } from 'zqs/zqdomutils';
import { Logger } from 'zqs/zqlogger';
import { getPressedKey } from 'zqs/zqpressedkey';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { TouchGestures } from 'zqs/zqtouchgestures';
import { Translations } from 'zqs/zqtranslation';
import { playSound } from './message-alerts';
import type { MessageProps, MessageRecord } from './message-types';
import { OperationMediator } from './operation-mediator';

/** What holds for messages that say nothing else. */
const DEFAULTS = { severity: 'error', autoTimeout: 'off', closeAffordance: 'defaults', sound: 'none' };
/** Milliseconds that a message stays that closes by itself; enough to read two lines. */
const DEFAULT_TIMEOUT = 5000;
const TIME = { hour: '2-digit', minute: '2-digit', numberingSystem: 'latn', calendar: 'gregory' } as const;
const DAY = { day: '2-digit', month: '2-digit', year: '2-digit' } as const;

interface MessageTheme {
  animation?: { open?: EffectDescription; close?: EffectDescription };
}

/** What the view of a message shows, and the life of the message. */
export class MessageViewModel {
  /** The slot for a detail that is more than a text. */
  static readonly _SLOT = 'detail';

  readonly #element: HTMLElement;
  readonly #properties: MessageProps;
  readonly containerId: string;
  readonly messageCreatedTime = new Date().toLocaleTimeString(Config.getLocale(), TIME);
  readonly formattedTimestamp = ko.observable('');
  #severityClass?: string;
  #mediator?: OperationMediator;
  #gestures?: TouchGestures;
  #timer?: ReturnType<typeof setTimeout>;
  #isOpen = false;
  /** A message that stands alone stays in the page when it has closed. */
  #hasClosed = false;

  constructor(private readonly context: CompositeContext<MessageProps>) {
    this.#element = context.element;
    this.#properties = context.properties;
    this.containerId = `${context.uniqueId}_mc`;
    this.#showSeverity();
    this.#formatTimestamp();
  }

  static _getMessageDefault(name: keyof typeof DEFAULTS): string {
    return DEFAULTS[name];
  }

  get #message(): MessageRecord {
    return this.#properties.message ?? {};
  }

  // What shows

  readonly computedSeverity = ko.pureComputed(() => {
    const severity = this.#message.severity || MessageViewModel._getMessageDefault('severity');
    return severity === 'fatal' ? 'error' : severity;
  });

  readonly computedCategory = ko.pureComputed(() => {
    if (this.#properties.displayOptions?.category === 'none') return '';
    const severity = this.computedSeverity();
    if (this.#message.category) return this.#message.category;
    if (severity === 'none') return '';
    const categories = this.#properties.translations?.categories ?? {};
    return (Object.hasOwn(categories, severity) && categories[severity]) || getCategoryText(severity);
  });

  readonly computedSummary = ko.pureComputed(() => this.#message.summary ?? '');
  readonly computedDetail = ko.pureComputed(() => this.#message.detail ?? '');

  readonly computedIconStyle = ko.pureComputed(() => {
    const address = DomUtils.toMediaAddress(this.#message.icon);
    return address ? `url(${JSON.stringify(address)})` : '';
  });

  readonly computedIconClass = ko.pureComputed(() => {
    const severity = this.computedSeverity();
    if (this.#message.icon || severity === 'none') return '';
    return `zq-component-icon zq-message-status-icon zq-message-${toClassPart(severity)}-icon`;
  });

  readonly hasIcon = ko.pureComputed(() => Boolean(this.computedIconStyle() || this.computedIconClass()));
  readonly hasCloseAffordance = ko.pureComputed(() => this.#get('closeAffordance') === 'defaults');
  readonly hasDetailSlot = ko.pureComputed(() => Boolean(this.context.slotCounts[MessageViewModel._SLOT]));

  readonly computedMessageContainerSelectors = ko.pureComputed(() => {
    const isSummaryBelow = this.computedCategory() && this.computedSummary();
    const hasDetail = this.hasDetailSlot() || this.computedDetail() || isSummaryBelow;
    const classes = ['zq-message-container'];
    if (!this.hasIcon()) classes.push('zq-message-no-icon');
    if (!hasDetail) classes.push('zq-message-no-detail');
    return classes.join(' ');
  });

  readonly computedLabelCloseIcon = ko.pureComputed(
    () => this.#properties.translations?.labelCloseIcon || getText('labelCloseIcon'),
  );
  readonly computedMessageCloseSelectors = 'zq-message-close';

  // The life of the message

  bindingsApplied(): void {
    this.#showIcon();
    this.#open();
  }

  /** The element comes back without its earlier time limit, or begins to float. */
  connected(): void {
    this.#listenToSwipes();
    if (this.#isOpen && !this.#mediator) this.#scheduleClose();
  }

  disconnected(): void {
    clearTimeout(this.#timer);
  }

  propertyChanged({ property }: { property: string }): void {
    if (property !== 'message') return;
    this.#showSeverity();
    this.#showIcon();
    this.#formatTimestamp();
    this.#listenToSwipes();
    this.#showNews();
  }

  /** A message that has closed shows again when the page has something new to tell. */
  #showNews(): void {
    const { summary, detail } = this.#message;
    const next = { showNews: () => this.#showNews() };
    const isClosing = this.#isOpen && this.#mediator?.isOperationPending(next, 'open', 'showNews', []);
    if (!isClosing && this.#hasClosed && (summary || detail)) this.#open();
  }

  /** @param event what the user did to close the message */
  /** Closes it. */
  close(event?: Event): void {
    const next = { close: () => this.close(event) };
    if (this.#mediator?.isOperationPending(next, 'close', 'close', [])) return;
    if (!this.#isOpen) return;
    clearTimeout(this.#timer);
    this.#run('close', event);
  }

  readonly handleCloseIcon = (event: CustomEvent<{ originalEvent?: Event }>) => this.close(event);

  readonly handleKeydown = (event: KeyboardEvent) => {
    if (event.defaultPrevented || !this.hasCloseAffordance() || getPressedKey(event) !== 'Escape') return;
    event.preventDefault();
    this.close(event);
  };

  async #run(operation: 'open' | 'close', originalEvent?: Event): Promise<void> {
    const element = this.#element;
    const mediator = new OperationMediator(element, operation);
    this.#mediator = mediator;
    const effect = getTheme()?.animation?.[operation];
    await AnimationUtils.startAnimation(element, operation, effect, element);
    this.#isOpen = operation === 'open';
    this.#mediator = undefined;
    // Around it, a container may take the message away; alone it has to hide itself.
    this.#hasClosed = !this.#isOpen && !this.#isInContainer();
    if (this.#hasClosed) element.hidden = true;
    const detail = originalEvent && { originalEvent };
    const type = this.#isOpen ? 'zqOpen' : 'zqClose';
    element.dispatchEvent(new CustomEvent(type, { bubbles: true, detail }));
    // A message that the page has taken away meanwhile hears no events any more.
    mediator.destroy();
  }

  #isInContainer(): boolean {
    let ancestor = this.#element.parentElement;
    while (ancestor && !ancestor.localName.startsWith('zq-')) ancestor = ancestor.parentElement;
    return ancestor?.localName === 'zq-messages';
  }

  #open(): void {
    if (this.#hasClosed) this.#element.hidden = false;
    this.#hasClosed = false;
    const sound = this.#get('sound');
    if (sound !== 'none') playSound(sound);
    this.#listenToSwipes();
    this.#scheduleClose();
    this.#run('open');
  }

  /** Away from the text, or upwards. A finger on a message that stands in the page or a dialog scrolls that upwards. */
  #listenToSwipes(): void {
    this.#gestures?.destroy();
    const container = this.#element.querySelector<HTMLElement>('.zq-message-container');
    if (!container || !DomUtils.isTouchSupported() || !this.hasCloseAffordance()) return;
    const outwards = DomUtils.getReadingDirection() === 'rtl' ? 'swipeleft' : 'swiperight';
    const isFloating = this.#element.closest('.zq-messages-layer') !== null;
    this.#gestures = new TouchGestures(container, { swipe: isFloating ? 'all' : 'horizontal' });
    this.#gestures.on([outwards, 'swipeup'], (gesture) => {
      // Where the messages fill the window, it scrolls them.
      const isScrolling = gesture.type === 'swipeup' && getComputedStyle(container).touchAction !== 'none';
      if (isScrolling) return;
      gesture.preventDefault();
      this.close();
    });
  }

  #scheduleClose(): void {
    clearTimeout(this.#timer);
    const timeout = this.#get('autoTimeout');
    const time = timeout === 'on' ? DEFAULT_TIMEOUT : Number(timeout);
    if (time > 0) this.#timer = setTimeout(() => this.#closeUnlessInUse(), time);
  }

  /** A message that somebody reads with the mouse on it, or has come to by keyboard, gets its time anew. */
  #closeUnlessInUse(): void {
    const isPointedAt = matchMedia('(hover: hover)').matches && this.#element.matches(':hover');
    // A tap leaves the focus behind, too, but nobody who reads on.
    if (isPointedAt || this.#element.matches(':has(:focus-visible)')) this.#scheduleClose();
    else this.close();
  }

  #get(name: 'autoTimeout' | 'closeAffordance' | 'sound'): string {
    return String(this.#message[name] || MessageViewModel._getMessageDefault(name));
  }

  #showSeverity(): void {
    const { classList } = this.#element;
    if (this.#severityClass) classList.remove(this.#severityClass);
    this.#severityClass = `zq-message-${toClassPart(this.computedSeverity())}`;
    classList.add(this.#severityClass);
  }

  #showIcon(): void {
    const icon = this.#element.querySelector<HTMLElement>('.zq-message-custom-icon');
    if (icon) icon.style.backgroundImage = this.computedIconStyle();
  }

  async #formatTimestamp(): Promise<void> {
    const { timestamp } = this.#message;
    const text = timestamp ? await formatTime(timestamp) : '';
    if (timestamp === this.#message.timestamp) this.formattedTimestamp(text);
  }
}

/** The time alone for one of today. The message shows also where its time can't be read. */
async function formatTime(timestamp: string): Promise<string> {
  try {
    const { IntlDateTimeConverter } = await import('zqs/zqconverter-datetime');
    const isToday = new Date(timestamp).toDateString() === new Date().toDateString();
    const converter = new IntlDateTimeConverter(isToday ? TIME : { ...DAY, ...TIME });
    return String(converter.format(timestamp));
  } catch (error) {
    Logger.error('The time of a message could not be shown: %o', error);
    return '';
  }
}

function getTheme(): MessageTheme | null {
  return ThemeUtils.parseJSONFromFontFamily<MessageTheme>('zq-message-option-defaults');
}

function getText(key: string): string {
  return Translations.getTranslatedString(`zq-zqMessage.${key}`);
}

/** The toolkit's word for a severity; nothing for one that it doesn't know. */
export function getCategoryText(severity: string): string {
  const categories = Translations.getComponentTranslations('zq-zqMessage').categories as Record<
    string,
    string
  >;
  return Object.hasOwn(categories ?? {}, severity) ? categories[severity] : '';
}

/** Applications may write anything for a severity. */
function toClassPart(severity: string): string {
  return DomUtils.isValidIdentifier(severity) ? severity : 'unknown';
}
