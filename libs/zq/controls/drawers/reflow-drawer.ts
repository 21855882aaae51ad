import { AnimationUtils } from 'zqs/zqanimation';
import { Context } from 'zqs/zqcontext';
import { type DrawerOwner, isWanted } from './drawer-owner';
import { DrawerUtils } from './drawer-utils';

/** A drawer that takes room from the content beside it. What is wanted while it moves waits for the end of that. */
export class ReflowDrawer {
  #isOpen = false;
  #isMoving = false;

  constructor(private readonly owner: DrawerOwner) {}

  /** Opens or closes the drawer, as its owner wants it. */
  async update(): Promise<void> {
    if (this.#isMoving) return;
    const opens = isWanted(this.owner);
    if (opens === this.#isOpen) {
      if (!opens) this.owner.handleClosed();
      return;
    }
    this.#isMoving = true;
    const wrapper = this.owner.getElement().parentElement!;
    this.#keepFocus(wrapper, opens);
    await this.#resize(wrapper, opens ? 'expand' : 'collapse');
    this.#isMoving = false;
    this.#isOpen = opens;
    if (wrapper.isConnected) this.update();
  }

  /** The focus must not go with the drawer. One that comes back in another way keeps it. */
  #keepFocus(wrapper: HTMLElement, opens: boolean): void {
    if (opens) this.owner.opener ??= document.activeElement as HTMLElement | null;
    if (opens || this.owner.isOpened()) return;
    const { opener } = this.owner;
    if (opener && wrapper.contains(document.activeElement)) {
      DrawerUtils.moveFocusToElementOrNearestAncestor(opener);
    }
    this.owner.opener = null;
  }

  async #resize(wrapper: HTMLElement, action: 'expand' | 'collapse'): Promise<void> {
    const endBusyState = Context.getContext(wrapper)
      .getBusyContext()
      .addBusyState({ description: `A drawer is about to ${action}` });
    await AnimationUtils[action](wrapper, DrawerUtils.getAnimationOptions(action, this.owner.edge));
    endBusyState();
  }
}
