import type { ComponentChildren, RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { Floating } from '../floating/floating';
import { Modal } from '../floating/modal';
import { useOutsideClick } from '../input/outside-click';
import { classNames } from '../style/class-names';
import { getClientHints } from '../surroundings/client-hints';
import type { CloseDetail } from './item-keys';
import css from './menu.module.css';
import { MenuContainer } from './menu-container';

export { MenuDivider } from './menu-divider';
export { MenuItem, type MenuItemProps } from './menu-item';

export interface MenuProps {
  isOpen: boolean;
  /** What the menu belongs to, such as the button that opens it. */
  anchorRef: RefObject<HTMLElement>;
  /** The menu wants to be closed. It never closes by itself. */
  onClose?(detail: CloseDetail): void;
  /** The menu's name, unless its anchor says enough. */
  accessibleLabel?: string;
  /** Items and dividers. */
  children?: ComponentChildren;
}

type OpenMenuProps = Omit<MenuProps, 'isOpen'>;

/** Pixels. */
const MENU_MIN_WIDTH = 160;
const OFFSET = { mainAxis: 4, crossAxis: 0 };

const isMobile = getClientHints().deviceType === 'phone';

/** Commands that an element offers: below it, on phones as a sheet. */
export function Menu({ isOpen, ...props }: MenuProps) {
  if (!isOpen) return null;
  return isMobile ? <SheetMenu {...props} /> : <DropdownMenu {...props} />;
}

export function DropdownMenu({ anchorRef, onClose, ...props }: OpenMenuProps) {
  const panelRef = useRef<HTMLDivElement>(null);
  useOutsideClose(panelRef, anchorRef, onClose);
  const minWidth = Math.max(anchorRef.current?.offsetWidth ?? 0, MENU_MIN_WIDTH);
  return (
    <Floating
      ref={panelRef}
      anchorRef={anchorRef}
      placement="bottom-start"
      offsetValue={OFFSET}
      class={classNames(['zq-floating', css.dropdown])}
    >
      <div class={css.room} style={{ minWidth }}>
        <MenuContainer {...props} anchorRef={anchorRef} onClose={onClose} display="dropdown" />
      </div>
    </Floating>
  );
}

/** A click on the anchor only counts if it hasn't closed the menu by itself. */
function useOutsideClose(
  panelRef: RefObject<HTMLElement>,
  anchorRef: RefObject<HTMLElement>,
  onClose: MenuProps['onClose'],
): void {
  const latest = useRef(onClose);
  latest.current = onClose;
  // At once: other effects may still wait when the menu goes again.
  useLayoutEffect(
    () => () => {
      latest.current = undefined;
    },
    [],
  );
  useOutsideClick({
    ref: [panelRef],
    handler({ target }) {
      const close = () => latest.current?.({ reason: 'outsideClick', target });
      // What the anchor does is rendered in the next task but one at the latest.
      if (anchorRef.current?.contains(target as Node)) setTimeout(() => setTimeout(close));
      else close();
    },
  });
}

export function SheetMenu({ anchorRef, onClose, ...props }: OpenMenuProps) {
  return (
    <Modal isOpen restoreFocusRef={anchorRef} onBackdropClick={() => onClose?.({ reason: 'dismissed' })}>
      <MenuContainer {...props} onClose={onClose} display="sheet" />
    </Modal>
  );
}
