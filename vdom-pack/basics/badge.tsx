import type { ComponentChildren } from 'preact';
import { classNames } from '../style/class-names';
import css from './badge.module.css';

type Meaning = 'neutral' | 'danger' | 'warning' | 'success' | 'info';

export interface BadgeProps {
  /** Default: "neutral". */
  variant?: Meaning | `${Meaning}Subtle`;
  /** Default: "md". */
  size?: 'md' | 'sm';
  /** With "end" it stands at the end edge of what it decorates. Default: "none". */
  edge?: 'none' | 'end';
  children?: ComponentChildren;
}

/** A short word or number that says something about what is beside it. */
export function Badge({ variant = 'neutral', size = 'md', edge = 'none', children }: BadgeProps) {
  const isSmall = size === 'sm' && 'zq-badge-sm';
  return (
    <span class={classNames([css.badge, isSmall, edge === 'end' && css.end, css[variant]])}>{children}</span>
  );
}
