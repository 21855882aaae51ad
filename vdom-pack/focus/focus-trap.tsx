import { type ComponentChildren, h, type RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { Context } from 'zqs/zqcontext';
import { DomUtils } from 'zqs/zqdomutils';
import css from './focus-trap.module.css';
import { focusOn, focusOnEnd, hasFocus, rememberFocus, restoreFocusAfterUnmount } from './tab-stops';

export interface FocusTrapProps {
  /** What gets the focus at the start. Default: the first control; on touch devices, the content itself. */
  autoFocusRef?: RefObject<HTMLElement>;
  /** What gets the focus at the end. Default: what had it before. */
  restoreFocusRef?: RefObject<HTMLElement>;
  /** Whether the focus is held now. Default: true. */
  isTrapping?: boolean;
  children?: ComponentChildren;
}

function FocusGuard({ onFocus }: { onFocus(event: FocusEvent): void }) {
  return h('div', { class: css.guard, tabIndex: 0, onFocus });
}

/** Takes the focus to its content, and keeps Tab in there. */
export function FocusTrap({ autoFocusRef, restoreFocusRef, isTrapping = true, children }: FocusTrapProps) {
  const contentRef = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const content = contentRef.current;
    if (!isTrapping || !content) return;
    const priorFocus = restoreFocusRef ?? rememberFocus();
    const isTaken = hasFocus([content]);
    const takeFocus = () => {
      const wanted = autoFocusRef?.current;
      if (wanted) focusOn(wanted, content);
      // A field would bring up the keyboard of a phone, which covers half of what has just opened.
      else if (!isTaken && DomUtils.isTouchSupported()) content.focus();
      else if (!isTaken) focusOnEnd(content, 'first');
    };
    takeFocus();
    let focused = document.activeElement;
    // Elements of the toolkit need time to make their controls.
    Context.getContext(content)
      .getBusyContext()
      .whenReady()
      .then(() => focused && focused === document.activeElement && takeFocus());
    return () => {
      focused = null;
      const { activeElement } = document;
      // Whoever works elsewhere by now stays there. A press beside the content gives the focus to what is around it.
      const isElsewhere =
        activeElement &&
        !activeElement.contains(content) &&
        !DomUtils.isLogicalAncestorOrSelf(content, activeElement);
      if (!isElsewhere) restoreFocusAfterUnmount(priorFocus.current);
    };
  }, [isTrapping]);
  /** From one end of the content Tab goes to the other, and from outside to the nearer one. */
  const goTo =
    (nearEnd: 'first' | 'last', farEnd: typeof nearEnd) =>
    ({ relatedTarget }: FocusEvent) => {
      const content = contentRef.current!;
      focusOnEnd(content, content.contains(relatedTarget as Node | null) ? farEnd : nearEnd);
    };
  return (
    <>
      {isTrapping && <FocusGuard onFocus={goTo('first', 'last')} />}
      <div ref={contentRef} class={css.content} tabIndex={-1} data-zq-context="">
        {children}
      </div>
      {isTrapping && <FocusGuard onFocus={goTo('last', 'first')} />}
    </>
  );
}
