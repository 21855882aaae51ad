/** The popups in which fields show their notes. A page has as many as are ever open at once. */
import type { PopupWidget } from 'zqs/zqpopup';
import { makePopup } from './popup-instance';

const POOL_ID = 'zq-note-window-pool';

/** Those that a field has claimed, whether they are open yet or not. */
const taken = new WeakSet<PopupWidget>();
const popups = new WeakMap<Element, PopupWidget>();

function getPool(): HTMLElement {
  const existing = document.getElementById(POOL_ID);
  if (existing) return existing;
  const pool = document.createElement('div');
  pool.id = POOL_ID;
  pool.setAttribute('role', 'presentation');
  document.body.append(pool);
  return pool;
}

function createPopup(): PopupWidget {
  const root = document.createElement('div');
  root.className = 'zq-note-window';
  // The field keeps the focus, without which the note would close before a link in it is clicked.
  root.addEventListener('mousedown', (event) => event.preventDefault());
  getPool().append(root);
  const popup = makePopup(root, {
    animation: null,
    autoDismiss: 'none',
    initialFocus: 'none',
    modality: 'modeless',
    tail: 'simple',
  });
  popups.set(root, popup);
  return popup;
}

/** Where the note goes. */
export function getContentNode(popup: PopupWidget): Element {
  return popup.element[0].querySelector('.zq-popup-content')!;
}

export function claimPopup(): PopupWidget {
  const free = [...getPool().children]
    .map((root) => popups.get(root))
    .find((popup) => popup && !taken.has(popup));
  const popup = free ?? createPopup();
  taken.add(popup);
  return popup;
}

/** Takes back a popup that has closed. */
export function releasePopup(popup: PopupWidget): void {
  getContentNode(popup).replaceChildren();
  popup.option({ animation: null, open: null, close: null });
  taken.delete(popup);
}
