import { type ElementOrCollection, toElement } from '../popup-options';
import { FRONT_CLASS, updateBackground } from './background';
import { getOpenPopupLayer } from './layers';

/** Puts an open popup with news for the user before the modal ones that are there already. A later one covers it. */
export function bringToFront(popup: ElementOrCollection): void {
  const layer = getOpenPopupLayer(toElement(popup));
  if (!layer || layer.classList.contains(FRONT_CLASS)) return;
  layer.classList.add(FRONT_CLASS);
  updateBackground();
}
