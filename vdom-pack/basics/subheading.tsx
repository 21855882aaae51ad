import type { ComponentChildren } from 'preact';
import { Title } from './text';
import css from './text.module.css';

export const subheadingElementTypes = ['h2', 'h3', 'h4', 'h5', 'h6'] as const;

const SIZES = { xs: 'sm', sm: 'md', md: 'lg' } as const;
export const sizeOptions = Object.keys(SIZES) as (keyof typeof SIZES)[];

export interface SubheadingProps {
  /** The element, which tells the level. Default: "h3". */
  as?: (typeof subheadingElementTypes)[number];
  /** Default: "sm". */
  size?: keyof typeof SIZES;
  children?: ComponentChildren;
}

/** A quieter heading, below another one. */
export function Subheading({ as = 'h3', size = 'sm', children }: SubheadingProps) {
  return (
    <Title as={as} size={SIZES[size]} className={css.subheading}>
      {children}
    </Title>
  );
}
