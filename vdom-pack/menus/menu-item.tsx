import { type ComponentChildren, createContext, type JSX } from 'preact';
import { useContext } from 'preact/hooks';
import { useId } from '../focus/use-id';
import { classNames } from '../style/class-names';
import { ITEM_KEY } from './item-keys';
import css from './menu.module.css';

export interface MenuState {
  /** The item that the keyboard would choose. */
  currentKey?: string;
  /** Whether that shows by more than a ground. */
  isFocusRingVisible: boolean;
  /** Closes the menu after an item has done what it is for. */
  dismiss(): void;
}

export const MenuContext = createContext<MenuState>({ isFocusRingVisible: false, dismiss() {} });

export function useMenuContext(): MenuState {
  return useContext(MenuContext);
}

export interface MenuItemProps {
  /** What the item is for. */
  label?: string;
  /** In place of `label`, for more than a text. */
  children?: ComponentChildren;
  startIcon?: ComponentChildren;
  endIcon?: ComponentChildren;
  /** "destructive" for what can't be undone. Default: "default". */
  variant?: 'default' | 'destructive';
  isDisabled?: boolean;
  /** The user has chosen the item. The menu asks to be closed next. */
  onAction?(): void;
}

function BaseMenuItem({
  variant = 'default',
  isDisabled = false,
  ...props
}: MenuItemProps & { role: JSX.AriaRole }) {
  const key = useId();
  const { currentKey, isFocusRingVisible, dismiss } = useMenuContext();
  const isCurrent = key === currentKey;
  const choose = () => {
    if (isDisabled) return;
    props.onAction?.();
    dismiss();
  };
  const attributes = {
    id: key,
    [ITEM_KEY]: key,
    role: props.role,
    'aria-disabled': isDisabled || undefined,
    class: classNames([
      'zq-choosable',
      css.item,
      variant === 'destructive' && css.destructive,
      isCurrent && css.current,
      isCurrent && isFocusRingVisible && 'zq-focus-highlight',
    ]),
    onClick: choose,
  };
  return (
    <div {...attributes}>
      {props.startIcon && <span class={css.icon}>{props.startIcon}</span>}
      <span class={css.label}>{props.children ?? props.label}</span>
      {props.endIcon && <span class={css.icon}>{props.endIcon}</span>}
    </div>
  );
}

/** A command in a menu. */
export function MenuItem(props: MenuItemProps) {
  return <BaseMenuItem {...props} role="menuitem" />;
}
