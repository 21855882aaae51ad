import type { ComponentMessaging, MessagingArtifact } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { FieldStrategy } from './field-strategy';
import { makeHint, makeMessages } from './message-nodes';
import { NoteWindow } from './note-window';
import { QuietPress } from './quiet-press';

/** Shows messages, hints and help in a window beside the field, while the user is there. */
export class PopupMessagingStrategy extends FieldStrategy {
  #note?: NoteWindow;
  #listening?: AbortController;
  #presses: QuietPress[] = [];
  /** What the user has on the field: any of it keeps the window open. */
  readonly #attention = new Set<'focus' | 'pointer' | 'press'>();

  override activate(componentMessaging: ComponentMessaging): void {
    super.activate(componentMessaging);
    this.#note = new NoteWindow(this.GetComponent());
    this.#listen();
  }

  /** The field may have other elements than before. */
  override reactivate(artifacts: readonly MessagingArtifact[]): void {
    super.reactivate(artifacts);
    this.#listen();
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
    for (const press of this.#presses.splice(0)) press.stop();
    this.#attention.clear();
    this.update();
  }

  override setupResources(): void {
    if (!DomUtils.isTouchSupported()) return;
    this.#presses = this.#getLaunchers().map((launcher) => new QuietPress(launcher, this.#handlePress));
  }

  #getLaunchers(): HTMLElement[] {
    return (this.GetLauncher()?.get() ?? []) as HTMLElement[];
  }

  #listen(): void {
    this.#listening?.abort();
    this.#listening = new AbortController();
    for (const press of this.#presses.splice(0)) press.stop();
    this.setupResources();
    const { signal } = this.#listening;
    for (const launcher of this.#getLaunchers()) {
      const listen = (type: string, listener: (event: Event) => void) =>
        launcher.addEventListener(type, listener, { signal });
      listen('focusin', () => this.#setAttention('focus', true));
      listen('focusout', (event) => {
        const { relatedTarget } = event as FocusEvent;
        if (!launcher.contains(relatedTarget as Node | null)) this.#setAttention('focus', false);
      });
      listen('mouseenter', () => DomUtils.recentTouchStart() || this.#setAttention('pointer', true));
      listen('mouseleave', () => this.#setAttention('pointer', false));
    }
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
