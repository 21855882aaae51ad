/*
 * Renders a heading through Title, with the level and the size chosen independently of each other.
 */
import type { ComponentChildren } from 'preact';
import { Title } from './text';

export const headingElementTypes = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'] as const;

/**
 * The names are those of headings, the values those of Title: the default "md" becomes "xl" there,
 * so an h2 and an h4 look the same unless the size is given.
 */
const SIZES = { sm: 'lg', md: 'xl', lg: 'xxl' } as const;
export const sizeOptions = Object.keys(SIZES) as (keyof typeof SIZES)[];

export interface HeadingProps {
  /** The element, which tells the level. Default: "h2". */
  as?: (typeof headingElementTypes)[number];
  /** Default: "md". */
  size?: keyof typeof SIZES;
  children?: ComponentChildren;
}

export function Heading({ as = 'h2', size = 'md', children }: HeadingProps) {
  return (
    <Title as={as} size={SIZES[size]}>
      {children}
    </Title>
  );
}
