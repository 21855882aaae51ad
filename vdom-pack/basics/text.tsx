import type { ComponentChildren, JSX } from 'preact';
import { splitAtMatches } from 'zqs/zqtextmatches';
import { classNames } from '../style/class-names';
import css from './text.module.css';

export type TextVariant = 'primary' | 'secondary' | 'disabled' | 'danger' | 'warning' | 'success';
export type TextSize = 'xs' | 'sm' | 'md' | 'lg' | 'xl';

export interface TextProps {
  /** Default: as the text around it. */
  variant?: TextVariant;
  /** Default: as the text around it. */
  size?: TextSize;
  /** Default: as the text around it. */
  weight?: 'normal' | 'bold';
  /** How many lines to show at most. Default: all. */
  lineClamp?: number;
  children?: ComponentChildren;
}

export function Text({ variant, size, weight, lineClamp, children }: TextProps) {
  const styles = [variant, size, weight].map((name) => name && css[name]);
  return (
    <span
      class={classNames([css.text, lineClamp !== undefined && css.clamped, ...styles])}
      style={lineClamp ? { WebkitLineClamp: lineClamp } : undefined}
    >
      {children}
    </span>
  );
}

/** Shows a text with the parts marked that match, in capitals or not. */
export function HighlightText({ matchText = '', children = '' }: { matchText?: string; children?: string }) {
  const parts = splitAtMatches(children, matchText);
  return (
    <span>
      {parts.map((part, index) => {
        if (index % 2 === 0) return part;
        return (
          <mark key={index} class={css.matched}>
            {part}
          </mark>
        );
      })}
    </span>
  );
}

interface TitleProps {
  as: 'h1' | 'h2' | 'h3' | 'h4' | 'h5' | 'h6';
  size: TextSize | 'xxl';
  className?: string;
  children?: ComponentChildren;
}

/** What headings of all kinds share. */
export function Title({ as: Element, size, className, children }: TitleProps): JSX.Element {
  return <Element class={classNames([css.title, css[size], className])}>{children}</Element>;
}
