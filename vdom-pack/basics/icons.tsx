import { classNames } from '../style/class-names';
import { type Size, sizeToCSS } from '../style/sizes';
import css from './icons.module.css';

export interface IconProps {
  /** Default: that of the toolkit's icons. */
  size?: Size;
}

/** @param isDirectional whether the icon points along the line of text, and so turns with it */
function makeIcon(shape: string, isDirectional = false) {
  const className = classNames(['zq-component-icon', isDirectional && 'zq-icon-directional', shape]);
  return function Icon({ size }: IconProps) {
    const length = size && sizeToCSS(size);
    return <span class={className} style={{ width: length, height: length }} aria-hidden="true" />;
  };
}

export const SvgIcoClose = makeIcon(css.close);
export const SvgIcoView = makeIcon(css.view);
export const SvgIcoViewHide = makeIcon(css.viewHide);
export const SvgIcoChevronUp = makeIcon(css.chevronUp);
export const SvgIcoChevronDown = makeIcon(css.chevronDown);
export const SvgIcoCaretDown = SvgIcoChevronDown;

/** Beside what is collapsed. */
export const CollapseIcon = makeIcon(css.chevronEnd, true);
