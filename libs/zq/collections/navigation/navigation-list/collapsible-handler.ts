import { getPressedKey } from 'zqs/zqpressedkey';
import { DefaultNavListHandler } from './default-handler';

/** A column whose groups open and close in their place. */
export class CollapsibleNavListHandler extends DefaultNavListHandler {
  override HandleKeydown(event: KeyboardEvent, item: HTMLElement): boolean {
    const { engine } = this;
    const key = getPressedKey(event);
    const state = engine.GetState(item);
    if (key === 'ArrowLeft' || key === 'ArrowRight') {
      const isClosing = (key === 'ArrowLeft') !== engine.isRtl();
      if (isClosing && state === 'expanded') engine.CollapseItem(item, event);
      else if (!isClosing && state === 'collapsed') engine.ExpandItem(item, event);
      return true;
    }
    if (state === 'leaf' || (key !== 'Enter' && key !== ' ')) return false;
    if (state === 'expanded') engine.CollapseItem(item, null);
    else engine.ExpandItem(item, null);
    return true;
  }
}
