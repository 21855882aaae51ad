/*
 * Joins two parts into the usual button: ButtonLayout arranges icons and label, and BaseButton
 * provides the element with its behaviour and look. Button only divides its properties between
 * them. The layout is exported too, for use without this button.
 */
import type { ComponentChildren } from 'preact';
import { HiddenAccessible } from '../basics/hidden-accessible';
import { forwardRef } from '../surroundings/forward-ref';
import { BaseButton, type BaseButtonProps } from './base-button';

export interface ButtonLayoutProps {
  startIcon?: ComponentChildren;
  endIcon?: ComponentChildren;
  /** Which parts show. Screen readers read the label all the same. Default: "all". */
  display?: 'all' | 'icons' | 'label';
  /** The label. */
  children?: ComponentChildren;
}

/** Puts icons and label of a button beside each other. */
export function ButtonLayout({ startIcon, endIcon, display = 'all', children }: ButtonLayoutProps) {
  const showIcon = (icon: ComponentChildren) =>
    icon && display !== 'label' && <span class="zq-button-icon">{icon}</span>;
  // With "icons" the label stays in the markup inside the hidden span, so it can still name the
  // button. With "label" the icons are left out altogether.
  const Label = display === 'icons' ? HiddenAccessible : ButtonText;
  return (
    <span class="zq-button-label">
      {showIcon(startIcon)}
      {children && <Label>{children}</Label>}
      {showIcon(endIcon)}
    </span>
  );
}

function ButtonText({ children }: { children?: ComponentChildren }) {
  return <span class="zq-button-text">{children}</span>;
}

export type ButtonProps = BaseButtonProps & ButtonLayoutProps;

/**
 * The four properties of the layout are taken out here, so BaseButton gets the finished layout as
 * its children and everything else unchanged.
 */
export const Button = forwardRef(function Button({
  startIcon,
  endIcon,
  display = 'all',
  children,
  ...props
}: ButtonProps) {
  return (
    <BaseButton {...props}>
      <ButtonLayout startIcon={startIcon} endIcon={endIcon} display={display}>
        {children}
      </ButtonLayout>
    </BaseButton>
  );
});
