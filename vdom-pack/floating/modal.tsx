import type { ComponentChildren, RefObject } from 'preact';
import { useState } from 'preact/hooks';
import { FocusTrap } from '../focus/focus-trap';
import { rememberFocus } from '../focus/tab-stops';
import { TabbableModeContext } from '../focus/tabbable-mode';
import { Layer } from '../surroundings/layer';
import { useModal } from './backdrop-press';
import css from './modal.module.css';

export interface ModalProps {
  isOpen: boolean;
  /** The user has clicked next to the content. The modal stays open until its owner closes it. */
  onBackdropClick?(): void;
  /** What gets the focus when the modal opens. Default: the first control; on touch devices, the content itself. */
  autoFocusRef?: RefObject<HTMLElement>;
  /** What gets the focus when the modal closes. Default: what had it before. */
  restoreFocusRef?: RefObject<HTMLElement>;
  children?: ComponentChildren;
}

/** Tab reaches what is in a modal, also where a row of a list has opened it. */
const IN_TAB_ORDER = { isTabbable: true };

/** Shows content that the user has to deal with before anything else on the page. */
export function Modal({ isOpen, ...props }: ModalProps) {
  return isOpen ? <OpenModal {...props} /> : null;
}

function OpenModal({ restoreFocusRef, ...props }: Omit<ModalProps, 'isOpen'>) {
  // The layer takes the focus as soon as it covers the page.
  const [priorFocusRef] = useState(rememberFocus);
  return (
    <Layer modality="modal">
      <TabbableModeContext.Provider value={IN_TAB_ORDER}>
        <ModalWrapper {...props} restoreFocusRef={restoreFocusRef ?? priorFocusRef} />
      </TabbableModeContext.Provider>
    </Layer>
  );
}

function ModalWrapper({ onBackdropClick, children, ...focus }: Omit<ModalProps, 'isOpen'>) {
  const { modalRef } = useModal({ isOpen: true, onBackdropClick });
  return (
    <div class={css.wrapper}>
      <div class={css.backdrop} />
      <div ref={modalRef} class={css.container}>
        <FocusTrap {...focus}>{children}</FocusTrap>
      </div>
    </div>
  );
}
