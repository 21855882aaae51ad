import ko from 'knockout';
import { type ContextMenuGesture, GestureUtils, getContextMenuPosition } from 'zqs/zqgestureutils';
import $ from 'zqs/zqjquery';
import { services } from 'zqs/zqservices';

/** What the binding needs of the widget `zqMenu`. */
interface Menu {
  open(event: Event, openOptions: object): void;
  widget(): JQuery;
}

const MENU_CLOSED = 'zqclose.zqContextMenuBinding';

/** @param reference the id of the menu's element, or a selector that finds it */
function findMenuElement(reference: string): Element | null {
  const element = document.getElementById(reference);
  if (element) return element;
  try {
    return document.querySelector(reference);
  } catch {
    // An id that nothing has need not be a selector.
    return null;
  }
}

/** Looked for each time, since a menu may be made after its launcher is bound, and replaced. */
function findMenu(reference: string): Menu {
  const element = findMenuElement(reference);
  const menu = element && services.components?.__GetWidgetConstructor(element, 'zqMenu')?.('instance');
  if (menu) return menu as Menu;
  throw new Error(
    `zqContextMenu binding bound to "${reference}", which does not reference a valid Torvik Menu.`,
  );
}

/** Keeps the keys that opened a menu from doing more than that, until the menu has closed. */
function holdBackKeys(menu: JQuery): void {
  const release = () => {
    document.removeEventListener('keyup', holdBack);
    menu.off(MENU_CLOSED, release);
  };
  const holdBack = (event: KeyboardEvent) => {
    // A menu that was replaced while it was open never tells that it closed.
    if (menu.is(':visible')) event.preventDefault();
    else release();
  };
  document.addEventListener('keyup', holdBack);
  menu.on(MENU_CLOSED, release);
}

function launch(launcher: HTMLElement, menu: Menu, event: Event, gesture: ContextMenuGesture): void {
  const position = getContextMenuPosition(event, gesture, launcher);
  menu.open(event, { launcher: $(launcher), initialFocus: 'menu', position });
  const element = menu.widget();
  if (!element.is(':visible')) return;
  // The browser's own menu stays away.
  event.preventDefault();
  if (gesture === 'keyboard') holdBackKeys(element);
}

/** Makes any element the launcher of a context menu, which the binding names by id or selector. */
ko.bindingHandlers.zqContextMenu = {
  init(element: HTMLElement, valueAccessor: () => unknown) {
    GestureUtils.startDetectContextMenuGesture(element, (event, gesture) => {
      const menu = findMenu(String(ko.unwrap(valueAccessor())));
      launch(element, menu, event, gesture);
    });
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => {
      GestureUtils.stopDetectContextMenuGesture(element);
    });
  },
};
