import { AnimationUtils, type EffectDescription } from 'zqs/zqanimation';
import type { ComponentMessaging, MessagingArtifact, MessagingContent } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { glide } from 'zqs/zqmousepress';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { addBusyState } from '../field/busy-state';
import { scheduleContentChange } from './content-changes';
import { FieldStrategy } from './field-strategy';
import { makeMessages } from './message-nodes';

type Animation = { open?: EffectDescription; close?: EffectDescription };

/** The theme's effect for a change of height, with the heights in the places that it has for them. */
function getEffect(action: keyof Animation, oldHeight: number, newHeight: number): string | undefined {
  const theme = ThemeUtils.parseJSONFromFontFamily<{ animation?: Animation }>(
    'zq-messaging-inline-option-defaults',
  );
  const effect = theme?.animation?.[action];
  return (typeof effect === 'string' ? effect : JSON.stringify(effect))
    ?.replaceAll('#oldHeight', `${oldHeight}px`)
    .replaceAll('#newHeight', `${newHeight}px`);
}

function areEqual(nodes: readonly Node[], others: readonly Node[]): boolean {
  return nodes.length === others.length && nodes.every((node, index) => node.isEqualNode(others[index]));
}

/** Shows the messages of a field in the page, right below it. */
export class InlineMessagingStrategy extends FieldStrategy {
  #host?: HTMLElement;
  /** Made for the first message. It stays when there are none, since new ones are only announced inside of it. */
  #root?: HTMLElement;
  #wanted: readonly HTMLElement[] = [];
  /** Of a change that is yet to show. */
  #endBusyState?: () => void;

  /** @param host takes the messages in place of the field's root */
  constructor(artifacts: readonly MessagingArtifact[], host?: HTMLElement) {
    super(artifacts);
    this.#host = host;
  }

  override activate(componentMessaging: ComponentMessaging): void {
    super.activate(componentMessaging);
    this.update();
  }

  override reactivate(artifacts: readonly MessagingArtifact[], host?: HTMLElement): void {
    super.reactivate(artifacts);
    this.#host = host;
    this.update();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    return 'validityState' in content;
  }

  override update(): void {
    const messages = this.ShowMessages() ? makeMessages(this.GetMessages()) : [];
    const host = this.#host ?? this.GetRoot();
    // Some fields rebuild their elements, and so lose it.
    if (!this.#root || !host.contains(this.#root)) {
      this.#root = undefined;
      if (messages.length === 0) return;
      this.#root = this.#createRoot(host);
    } else if (areEqual(messages, this.#wanted)) {
      // It would only be read out again.
      return;
    }
    const root = this.#root;
    this.#wanted = messages;
    // What belongs to a page from the start doesn't move into it.
    if (!this.GetRoot().classList.contains('zq-complete')) {
      root.replaceChildren(...messages);
      return;
    }
    this.#endBusyState ??= addBusyState(this.GetRoot(), 'inline message', 'open/close');
    scheduleContentChange(root, {
      // The last messages stay until the room that they had is gone.
      render: () => messages.length > 0 && root.replaceChildren(...messages),
      afterRender: (oldHeight, newHeight) =>
        this.#animate(root, oldHeight, messages.length > 0 ? newHeight : 0),
    });
  }

  override deactivate(): void {
    if (this.#root) {
      this.RemoveAriaDescribedByForInlineMessaging(this.#root);
      this.#root.remove();
      this.#root = undefined;
    }
    this.#endBusyState?.();
    this.#endBusyState = undefined;
    super.deactivate();
  }

  #createRoot(host: HTMLElement): HTMLElement {
    const root = document.createElement('div');
    root.className = 'zq-messaging-inline-container';
    root.setAttribute('aria-live', 'polite');
    this.AddAriaDescribedByForInlineMessaging(root);
    host.append(root);
    return root;
  }

  async #animate(root: HTMLElement, oldHeight: number, newHeight: number): Promise<void> {
    const endBusyState = this.#endBusyState;
    this.#endBusyState = undefined;
    try {
      const action = newHeight > oldHeight ? 'open' : 'close';
      const effect = oldHeight === newHeight ? undefined : getEffect(action, oldHeight, newHeight);
      const animate = () => AnimationUtils.startAnimation(root, action, effect, this.GetComponent());
      if (effect) await glide(root, animate);
    } finally {
      if (this.#wanted.length === 0) root.replaceChildren();
      endBusyState?.();
    }
  }
}
ZqObject.createSubclass(InlineMessagingStrategy, FieldStrategy, 'zq.InlineMessagingStrategy');
