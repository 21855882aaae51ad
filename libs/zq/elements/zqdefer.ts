import { PENDING_SUBTREE_HIDDEN_CLASS, SUBTREE_HIDDEN_CLASS } from 'zqs/zqattributes';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';

type ActivateSubtree = (parent: Node) => void;

/**
 * Holds content that is neither rendered nor bound before it is first shown. What renders the element gives it the
 * function that makes the content.
 */
export class DeferElement extends HTMLElement {
  #activateSubtree: ActivateSubtree | null = null;
  #hiddenAncestor = new MutationObserver(() => this.#activateWhenShown());

  /** Renders the content into a parent node. Called once, with this element. */
  set _activateSubtree(activateSubtree: ActivateSubtree | null) {
    this.#activateSubtree = activateSubtree;
    this.#activateWhenShown();
  }

  connectedCallback(): void {
    this.#activateWhenShown();
  }

  disconnectedCallback(): void {
    this.#hiddenAncestor.disconnect();
  }

  #activateWhenShown(): void {
    this.#hiddenAncestor.disconnect();
    const activateSubtree = this.#activateSubtree;
    if (!activateSubtree || !this.isConnected) return;
    const hidden = this.closest(`.${SUBTREE_HIDDEN_CLASS}, .${PENDING_SUBTREE_HIDDEN_CLASS}`);
    if (hidden) {
      this.#hiddenAncestor.observe(hidden, { attributeFilter: ['class'] });
      return;
    }
    this.#activateSubtree = null;
    activateSubtree(this);
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zq-defer': DeferElement;
  }
}

customElements.define('zq-defer', DeferElement);
registerLegacyNamespaceProp('DeferElement', DeferElement);
