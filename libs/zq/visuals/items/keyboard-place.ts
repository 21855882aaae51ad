import { KeyUtils } from 'zqs/zqcore-base';
import type { EventManager, LogicalObject } from 'zqs/zqlumo-toolkit';

/**
 * Leaves the keyboard at the object of the same id as before a render, and else brings it to the first one.
 * @param objects that are drawn now
 */
export function placeKeyboardFocus(
  manager: EventManager | null,
  objects: readonly LogicalObject[],
  first: LogicalObject | undefined = objects[0],
): void {
  const before = manager?.getFocus();
  const id = before?.getId?.();
  // Some have no id.
  const isBefore = (object: LogicalObject) =>
    id == null ? object === before : KeyUtils.equals(object.getId?.(), id);
  const focus = objects.find(isBefore) ?? first;
  // Where there are no objects, the keyboard comes to the text that says so.
  manager?.setFocus(focus);
  manager?.setFocused(true);
  if (focus?.isShowingKeyboardFocusEffect?.()) manager?.UpdateActiveElement(focus);
}
