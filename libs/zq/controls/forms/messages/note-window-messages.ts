import type { ComponentMessaging, MessagingArtifact } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { FieldStrategy } from './field-strategy';
import { makeHint, makeMessages } from './message-nodes';
import { NoteWindow } from './note-window';
import { QuietPress } from './quiet-press';

function isHelpIcon(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('.zq-label-help-icon') !== null;
}

/** Shows messages, hints and help in a window beside the field, while the user is there. */
export class PopupMessagingStrategy extends FieldStrategy {
  #note?: NoteWindow;
  #listening?: AbortController;
  #press?: QuietPress;
  /** What the user has on the field: any of it keeps the window open. */
  readonly #attention = new Set<'focus' | 'pointer' | 'press'>();

  override activate(componentMessaging: ComponentMessaging): void {
    super.activate(componentMessaging);
    this.#note = new NoteWindow(this.GetComponent());
    this.#listen();
    this.setupResources();
    // The user may be there already when the field turns to this window.
    this.#setAttention('focus', this.#isAtField(document.activeElement));
  }

  override reactivate(artifacts: readonly MessagingArtifact[]): void {
    super.reactivate(artifacts);
    this.update();
  }

  override update(): void {
    this.#note?.show(this.#attention.size > 0 ? this.#makeContent() : []);
  }

  override deactivate(): void {
    this.#listening?.abort();
    this.releaseResources();
    super.deactivate();
  }

  override releaseResources(): void {
    this.#press?.stop();
    this.#attention.clear();
    this.update();
  }

  override setupResources(): void {
    this.#press?.stop();
    if (!DomUtils.isTouchSupported()) return;
    this.#press = new QuietPress(this.GetRoot(), this.#handlePress, ({ target }) => this.#isAtField(target));
  }

  /** Whether that is where the value stands. In a read-only field this may be another element than the input. */
  #isAtField(target: EventTarget | null): boolean {
    if (isHelpIcon(target)) return false;
    const launchers = this.GetLauncher()?.get() ?? [];
    return [...launchers, this.GetComponent().GetFocusElement()].some((part) =>
      part.contains(target as Node),
    );
  }

  /** The root has the listeners, since a field may have other elements than before at any time. */
  #listen(): void {
    this.#listening = new AbortController();
    const { signal } = this.#listening;
    const root = this.GetRoot();
    const listen = <T extends 'focusin' | 'focusout' | 'mouseover' | 'mouseleave'>(
      type: T,
      listener: (event: HTMLElementEventMap[T]) => void,
    ) => root.addEventListener(type, listener, { signal });
    listen('focusin', ({ target }) => {
      this.#setAttention('focus', this.#isAtField(target));
      this.#makeWay(target);
    });
    listen('focusout', ({ relatedTarget }) => {
      if (root.contains(relatedTarget as Node | null)) return;
      this.#setAttention('focus', false);
      // A mouse that only rests there means nothing once the user has gone on.
      this.#setAttention('pointer', false);
    });
    listen('mouseover', ({ target, timeStamp }) => {
      if (!DomUtils.recentTouchStart(timeStamp)) this.#setAttention('pointer', this.#isAtField(target));
      this.#makeWay(target);
    });
    listen('mouseleave', () => this.#setAttention('pointer', false));
  }

  /** The help of the label opens in the same place. The window is back when the user is, or when it has news. */
  #makeWay(target: EventTarget | null): void {
    if (isHelpIcon(target)) this.#note?.show([]);
  }

  #setAttention(kind: 'focus' | 'pointer' | 'press', isGiven: boolean): void {
    if (this.#attention.has(kind) === isGiven) return;
    if (isGiven) this.#attention.add(kind);
    else this.#attention.delete(kind);
    this.update();
  }

  /** After a press and hold the window stays until the next touch, wherever that is. */
  readonly #handlePress = () => {
    this.#setAttention('press', true);
    const end = () => this.#setAttention('press', false);
    document.addEventListener('touchstart', end, { capture: true, once: true, passive: true });
  };

  #makeContent(): Node[] {
    const messages = this.ShowMessages() ? makeMessages(this.GetMessages(), true) : [];
    const [converterHint] = this.ShowConverterHint() ? this.GetConverterHint() : [];
    const validatorHints = this.ShowValidatorHint() ? this.GetValidatorHints() : [];
    const hints = [
      ...makeHint('converter', converterHint),
      ...validatorHints.flatMap((hint) => makeHint('validator', hint)),
      ...makeHint('instruction', this.ShowTitle() ? this.GetTitle() : '', true),
    ];
    if (hints.length === 0) return messages;
    const group = document.createElement('div');
    group.className = 'zq-form-control-hints';
    group.append(...hints);
    return messages.length > 0 ? [...messages, document.createElement('hr'), group] : [group];
  }
}
ZqObject.createSubclass(PopupMessagingStrategy, FieldStrategy, 'zq.PopupMessagingStrategy');
