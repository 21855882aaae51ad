// biome-ignore-all lint/a11y/useSemanticElements: a header may hold what a button may not
// biome-ignore-all lint/a11y/useFocusableInteractive: the tab stop comes with what else depends on the surroundings
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { CollapseIcon, SvgIcoChevronDown, SvgIcoChevronUp } from '../basics/icons';
import { useTabbableMode } from '../focus/tabbable-mode';
import { useId } from '../focus/use-id';
import { usePress } from '../input/press';
import { Divider, Flex } from '../layout/primitives';
import { type AnimationStates, useAnimation } from '../motion/use-animation';
import { findControl } from '../selection/item-input';
import type { ValueUpdateDetail } from '../shared/types';
import { classNames } from '../style/class-names';
import css from './collapsible.module.css';

interface HeaderLook {
  isDisabled?: boolean;
  isExpanded?: boolean;
  /** Default: "start". */
  iconPosition?: 'start' | 'end';
  /** With "horizontal-rule" there is a line below the header. Default: "basic". */
  variant?: 'basic' | 'horizontal-rule';
}

export interface CollapsibleProps extends HeaderLook {
  id?: string;
  header?: ComponentChildren;
  children?: ComponentChildren;
  /** The user wants the section expanded or collapsed. Its owner decides. */
  onToggle?(detail: ValueUpdateDetail<boolean> & { target: Element }): void;
  /** The section has come to rest, expanded or not. */
  onTransitionEnd?(detail: ValueUpdateDetail<boolean>): void;
}

/** A header, and below it something to read that people can put away. */
export function Collapsible(props: CollapsibleProps) {
  const { isDisabled = false, isExpanded = false, onToggle, onTransitionEnd } = props;
  const uniqueID = useId();
  const headerId = `zq-collapsible-header-${uniqueID}`;
  const contentId = `zq-collapsible-content-${uniqueID}`;
  return (
    <div id={props.id}>
      <CollapsibleHeader
        id={headerId}
        contentId={contentId}
        isDisabled={isDisabled}
        isExpanded={isExpanded}
        iconPosition={props.iconPosition}
        variant={props.variant}
        onToggle={(target) => !isDisabled && onToggle?.({ value: !isExpanded, target })}
      >
        {props.header}
      </CollapsibleHeader>
      <CollapsibleContent
        id={contentId}
        isExpanded={isExpanded}
        onTransitionEnd={() => onTransitionEnd?.({ value: isExpanded })}
      >
        {props.children}
      </CollapsibleContent>
    </div>
  );
}

interface CollapsibleHeaderProps extends HeaderLook {
  id: string;
  contentId: string;
  onToggle(target: Element): void;
  children?: ComponentChildren;
}

export function CollapsibleHeader(props: CollapsibleHeaderProps) {
  const { isDisabled, isExpanded, iconPosition = 'start', variant = 'basic', onToggle } = props;
  const { tabbableModeProps } = useTabbableMode();
  const press = (event: Event) => {
    const target = event.target as Element;
    // A button or check box in the header acts alone, also one that its press has taken out of the page by now.
    if (target.isConnected && !findControl(event, () => true)) onToggle(target);
  };
  const { pressProps } = usePress(press, { isDisabled });
  const isRuled = variant === 'horizontal-rule';
  const isIconFirst = iconPosition === 'start';
  const icon = <CollapsibleHeaderIcon isExpanded={isExpanded} iconPosition={iconPosition} />;
  const classes = [
    css.header,
    isRuled && css.ruled,
    isExpanded && !isRuled && css.expanded,
    isDisabled && css.disabled,
  ];
  return (
    <>
      <div
        {...pressProps}
        {...tabbableModeProps}
        id={props.id}
        role="button"
        aria-controls={props.contentId}
        aria-expanded={isExpanded}
        aria-disabled={isDisabled || undefined}
        class={classNames(classes)}
      >
        <Flex align="center" justify={isIconFirst ? 'start' : 'between'} width="100%">
          {isIconFirst && icon}
          <span class={classNames([css.headerContent, isIconFirst ? css.iconStart : css.iconEnd])}>
            {props.children}
          </span>
          {!isIconFirst && icon}
        </Flex>
      </div>
      {isRuled && <Divider />}
    </>
  );
}

export function CollapsibleHeaderIcon({ isExpanded, iconPosition }: HeaderLook) {
  const [Collapsed, Expanded] =
    iconPosition === 'end' ? [SvgIcoChevronDown, SvgIcoChevronUp] : [CollapseIcon, SvgIcoChevronDown];
  return isExpanded ? <Expanded size="6x" /> : <Collapsed size="6x" />;
}

type ContentState = 'unmounted' | 'expanding' | 'collapsing';

/** What the section has of its height at that moment, also in the middle of an animation. */
const getHeight = (element: Element) => `${element.getBoundingClientRect().height}px`;

const clip = (maxHeight: string) => ({ maxHeight, overflowY: 'hidden' });

const expand = (element: HTMLElement) => ({
  from: clip(getHeight(element)),
  to: clip(`${element.scrollHeight}px`),
  // Content that grows later is to show as well.
  end: { maxHeight: 'none', overflowY: 'visible' },
});

/** A section that is expanded from the start has no state before, and doesn't move. */
const animationStates: AnimationStates = {
  'unmounted => expanding': expand,
  'collapsing => expanding': expand,
  collapsing: (element) => ({ from: clip(getHeight(element)), to: clip('0') }),
};

interface CollapsibleContentProps {
  id: string;
  isExpanded: boolean;
  onTransitionEnd(): void;
  children?: ComponentChildren;
}

export function CollapsibleContent({ id, isExpanded, onTransitionEnd, children }: CollapsibleContentProps) {
  const [state, setState] = useState<ContentState>(isExpanded ? 'expanding' : 'unmounted');
  const isMoving = useRef(false);
  const { nodeRef } = useAnimation<HTMLDivElement>(state, {
    animationStates,
    onAnimationEnd({ animationState }) {
      if (!isMoving.current) return;
      isMoving.current = false;
      if (animationState === 'collapsing') setState('unmounted');
      onTransitionEnd();
    },
  });
  // The animation has the styles from here on.
  const [style] = useState({ overflowY: 'hidden', maxHeight: isExpanded ? 'none' : '0' });

  useLayoutEffect(() => {
    const next = isExpanded ? 'expanding' : 'collapsing';
    if (state === next || (state === 'unmounted' && !isExpanded)) return;
    isMoving.current = true;
    setState(next);
  }, [isExpanded, state]);

  return (
    <div
      ref={nodeRef}
      id={id}
      class={css.content}
      style={style}
      tabIndex={-1}
      aria-hidden={isExpanded ? undefined : true}
    >
      {state !== 'unmounted' && children}
    </div>
  );
}
