import { AnimationUtils } from 'zqs/zqanimation';
import type { MessagingArtifact } from 'zqs/zqcomponentcore';
import { afterMousePress } from 'zqs/zqmousepress';
import { addBusyState } from '../field/busy-state';
import { FieldStrategy } from './field-strategy';

const ANIMATION = { duration: '200ms', timingFunction: 'cubic-bezier(0.4,0,0.2,1)' };

/**
 * A line of assistance under a field, which fades in and out. Under a mouse press it stays as it is, since what lies
 * below would move away from the click.
 */
export class InlinePart extends FieldStrategy {
  #host: HTMLElement;
  #container?: HTMLElement;
  #content: readonly Node[] = [];
  #fadesIn = true;
  #isFading = false;

  /** @param kind names the part in style classes and animations */
  constructor(
    artifacts: readonly MessagingArtifact[],
    host: HTMLElement,
    private readonly kind: 'hints' | 'required',
  ) {
    super(artifacts);
    this.#host = host;
  }

  override reactivate(artifacts: readonly MessagingArtifact[], host = this.#host): void {
    super.reactivate(artifacts);
    this.#host = host;
  }

  override deactivate(): void {
    this.#isFading = false;
    this.#content = [];
    this.#render();
    super.deactivate();
  }

  /** Shows the content in place of what showed before. Nothing at all takes the part away. */
  Show(content: readonly Node[], { fadesIn = true } = {}): void {
    this.#isFading = false;
    this.#content = content;
    this.#fadesIn = fadesIn;
    afterMousePress(this.#render);
  }

  /** The field may have rebuilt its elements without the part. */
  IsShown(): boolean {
    return this.#container !== undefined && this.#host.contains(this.#container);
  }

  Hide(): void {
    this.Show([]);
  }

  /** Ties the part, which has just been made, to the field for those who don't see it. */
  Link(container: HTMLElement): void {
    this.AddAriaDescribedByForInlineMessaging(container);
  }

  Unlink(container: HTMLElement): void {
    this.RemoveAriaDescribedByForInlineMessaging(container);
  }

  /** Takes the part away when it has faded, unless it has to show again by then. */
  async FadeOut(): Promise<void> {
    if (!this.IsShown()) this.Hide();
    if (!this.IsShown() || this.#isFading) return;
    this.#isFading = true;
    const subject = this.kind === 'hints' ? 'inline help hints' : 'inline required';
    const endBusyState = addBusyState(this.GetRoot(), subject, 'open/close');
    try {
      await new Promise<void>(afterMousePress);
      if (this.#isFading) await this.#animate('close');
      if (this.#isFading) this.Hide();
    } finally {
      this.#isFading = false;
      endBusyState();
    }
  }

  readonly #render = () => {
    if (this.#content.length === 0) {
      this.#remove();
      return;
    }
    const isNew = !this.IsShown();
    this.#container ??= this.#createContainer();
    this.#container.replaceChildren(...this.#content);
    if (!isNew) return;
    this.#host.append(this.#container);
    if (this.#fadesIn && this.GetRoot().classList.contains('zq-complete')) this.#animate('open');
  };

  #remove(): void {
    if (!this.#container) return;
    this.Unlink(this.#container);
    this.#container.remove();
    this.#container = undefined;
  }

  #createContainer(): HTMLElement {
    const container = document.createElement('div');
    container.className = `zq-user-assistance-${this.kind}`;
    this.Link(container);
    return container;
  }

  async #animate(action: 'open' | 'close'): Promise<void> {
    const effect = { effect: action === 'open' ? 'fadeIn' : 'fadeOut', ...ANIMATION };
    const name = `inline-${this.kind}-${action}`;
    if (this.#container)
      await AnimationUtils.startAnimation(this.#container, name, effect, this.GetComponent());
  }
}
