import type { DrawerEdge } from './drawer-constants';
import { DrawerUtils } from './drawer-utils';

/** Beyond any page. */
const FAR = '-99999px';

/** Cuts off what lies beyond an edge of an area, so that a drawer comes out of that edge and not across its neighbours. */
export function clipAtEdge(layer: HTMLElement, area: Element, edge: DrawerEdge): void {
  const outer = layer.getBoundingClientRect();
  const inner = area.getBoundingClientRect();
  const isLeft = edge !== 'bottom' && (edge === 'start') !== DrawerUtils.isRTL();
  const left = isLeft ? `${inner.left - outer.left}px` : FAR;
  const right = edge !== 'bottom' && !isLeft ? `${outer.right - inner.right}px` : FAR;
  const bottom = edge === 'bottom' ? `${outer.bottom - inner.bottom}px` : FAR;
  layer.style.clipPath = `inset(${FAR} ${right} ${bottom} ${left})`;
}
