import { type ComponentChildren, h, type RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { DomUtils } from 'zqs/zqdomutils';
import css from './focus-trap.module.css';
import { focusOnEnd, hasFocus, restoreFocusAfterUnmount } from './tab-stops';

export interface FocusTrapProps {
  /** What gets the focus at the start. Default: the first control. */
  autoFocusRef?: RefObject<HTMLElement>;
  /** What gets the focus at the end. Default: what had it before. */
  restoreFocusRef?: RefObject<HTMLElement>;
  /** Whether the focus is held now. Default: true. */
  isTrapping?: boolean;
  children?: ComponentChildren;
}

function FocusGuard({ onFocus }: { onFocus(): void }) {
  return h('div', { class: css.guard, tabIndex: 0, onFocus });
}

/** Takes the focus to its content, and keeps Tab in there. */
export function FocusTrap({ autoFocusRef, restoreFocusRef, isTrapping = true, children }: FocusTrapProps) {
  const contentRef = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const content = contentRef.current;
    if (!isTrapping || !content) return;
    const priorElement = document.activeElement as HTMLElement | null;
    if (autoFocusRef?.current) autoFocusRef.current.focus();
    else if (!hasFocus([content])) focusOnEnd(content, 'first');
    return () => {
      const { activeElement } = document;
      // Whoever works elsewhere by now stays there.
      const isElsewhere =
        activeElement &&
        activeElement !== document.body &&
        !DomUtils.isLogicalAncestorOrSelf(content, activeElement);
      if (!isElsewhere) restoreFocusAfterUnmount(restoreFocusRef ? restoreFocusRef.current : priorElement);
    };
  }, [isTrapping]);
  const goTo = (end: 'first' | 'last') => () => focusOnEnd(contentRef.current!, end);
  return (
    <>
      {isTrapping && <FocusGuard onFocus={goTo('last')} />}
      <div ref={contentRef} class={css.content} tabIndex={-1}>
        {children}
      </div>
      {isTrapping && <FocusGuard onFocus={goTo('first')} />}
    </>
  );
}
