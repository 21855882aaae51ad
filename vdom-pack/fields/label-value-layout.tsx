import type { ComponentChildren } from 'preact';
import { classNames } from '../style/class-names';
import css from './fields.module.css';

export interface LabelValueLayoutProps {
  label: ComponentChildren;
  /** "start" puts the label beside the value, "top" above it. */
  labelEdge: 'start' | 'top';
  /** The width of a label beside the value, as a CSS length. */
  labelStartWidth?: string;
  /** The value. */
  children?: ComponentChildren;
}

export function LabelValueLayout({ label, labelEdge, labelStartWidth, children }: LabelValueLayoutProps) {
  const isBeside = labelEdge === 'start';
  return (
    <div class={classNames([css.labelValue, isBeside && css.labelStart])}>
      <div class={css.label} style={isBeside ? { width: labelStartWidth } : undefined}>
        {label}
      </div>
      <div class={css.value}>{children}</div>
    </div>
  );
}
