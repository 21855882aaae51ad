import type { ComponentChildren } from 'preact';
import { classNames } from '../style/class-names';
import css from './fields.module.css';
import type { TextFieldState } from './use-text-field';

export interface PrefixSuffixProps {
  text: string;
  variant: 'prefix' | 'suffix';
  /** Whether the field's label stands above the text, and the affix with it. */
  hasInsideLabel?: boolean;
  /** Whether it shows. Without a value, the label stands in its place. Default: true. */
  isShown?: boolean;
}

interface AffixedProps {
  state: TextFieldState;
  prefix?: string;
  suffix?: string;
  children: ComponentChildren;
}

/** What belongs to the value but isn't entered, such as a unit. */
export function PrefixSuffix({ text, variant, hasInsideLabel, isShown = true }: PrefixSuffixProps) {
  if (!isShown) return null;
  return <span class={classNames([css.affix, css[variant], hasInsideLabel && css.belowLabel])}>{text}</span>;
}

/** Puts them around the input of a field. */
export function Affixed({ state, prefix, suffix, children }: AffixedProps) {
  const { labelEdge, field } = state;
  const hasInsideLabel = labelEdge === 'inside';
  const affix = { hasInsideLabel, isShown: !hasInsideLabel || field.isFocused || field.hasValue };
  return (
    <>
      {prefix && <PrefixSuffix {...affix} text={prefix} variant="prefix" />}
      {children}
      {suffix && <PrefixSuffix {...affix} text={suffix} variant="suffix" />}
    </>
  );
}
