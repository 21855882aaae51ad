import type { ComponentChildren } from 'preact';
import { useMemo } from 'preact/hooks';
import { DomUtils } from 'zqs/zqdomutils';
import { useTabbableMode } from '../focus/tabbable-mode';
import { usePress } from '../input/press';
import { classNames } from '../style/class-names';
import css from './link.module.css';

export interface LinkProps {
  /** Web, mail and phone addresses. Others are logged, and the text stays without a link. */
  href?: string;
  target?: string;
  /** Default: "default". */
  variant?: 'default' | 'primary' | 'secondary';
  /** With "embedded" it stands inside running text. Default: "standalone". */
  placement?: 'standalone' | 'embedded';
  accessibleLabel?: string;
  ariaDescribedBy?: string;
  ariaLabelledBy?: string;
  onClick?: (event: MouseEvent | KeyboardEvent) => void;
  children?: ComponentChildren;
}

export function Link(props: LinkProps) {
  const { variant = 'default', placement = 'standalone', onClick } = props;
  const { isTabbable, tabbableModeProps } = useTabbableMode();
  const { pressProps } = usePress(onClick);
  const href = useMemo(() => DomUtils.toLinkAddress(props.href), [props.href]);
  // Browsers take only links with an address for links.
  const action = href || !onClick ? {} : { role: 'link', tabIndex: 0 };
  return (
    <a
      {...pressProps}
      {...(action as object)}
      {...(isTabbable ? {} : tabbableModeProps)}
      href={href}
      target={props.target}
      rel="noopener"
      aria-label={props.accessibleLabel}
      aria-describedby={props.ariaDescribedBy}
      aria-labelledby={props.ariaLabelledBy}
      class={classNames([css.link, css[placement], variant !== 'default' && css[variant]])}
    >
      {props.children}
    </a>
  );
}
