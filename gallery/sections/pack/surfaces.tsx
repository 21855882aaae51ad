/*
 * Builds a custom element with a menu, a modal that holds selects and a second copy of that menu,
 * and tips, together with the page text and view model that show it. A command name picked in
 * either menu goes up through the onCommand callbacks to the element's root component, which sends
 * it out as an event; the page's view model keeps the last one for display. Whether a surface is
 * open is state of the component that renders it, so the two copies of the menu open and close
 * independently.
 */
import { useTooltip } from '@kestavo/kestavotorvik-vdom/hooks/UNSAFE_useTooltip';
import { Menu, MenuDivider, MenuItem } from '@kestavo/kestavotorvik-vdom/UNSAFE_Menu';
import { Modal } from '@kestavo/kestavotorvik-vdom/UNSAFE_Modal';
import { SelectSingle } from '@kestavo/kestavotorvik-vdom/UNSAFE_SelectSingle';
import ko from 'knockout';
import { Component, type ComponentChildren, type ComponentProps } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { getPressedKey } from 'zqs/zqpressedkey';
import 'zqs/zqselectsingle';
import { type Action, customElement, Root } from 'zqs/zqvcomponent';

interface SurfacesProps {
  /**
   * The page listens with on-zq-command, and the object passed here reaches its handler as the
   * event's detail.
   */
  onZqCommand?: Action<{ name: string }>;
}

declare global {
  interface TorvikComponents {
    'gallery-surfaces': { props: SurfacesProps };
  }
}

import './floating.css';

const CLASSES = 'zq-button zq-button-outlined-chrome';

function TipButton({ tip, children }: { tip: string; children: ComponentChildren }) {
  // The hook gives two halves which belong together: the props make the button the trigger, and
  // the content has to be rendered too, or no tip could appear.
  const { tooltipContent, tooltipProps } = useTooltip({ text: tip });
  return (
    <>
      <button type="button" class={CLASSES} {...tooltipProps}>
        {children}
      </button>
      {tooltipContent}
    </>
  );
}

/** A modal with a title, which closes by Escape as well. A list that is open in it keeps that key for itself. */
function Dialog({ title, close, children, ...modal }: ComponentProps<typeof Modal> & DialogProps) {
  const handleKey = (event: KeyboardEvent) => {
    // The press bubbles up from whatever has the focus inside. defaultPrevented is the mark that a
    // child has already used the key, so the dialog then stays open.
    if (getPressedKey(event) === 'Escape' && !event.defaultPrevented) close();
  };
  // isOpen and the other props of the modal pass through the spread. onBackdropClick stands after
  // it, so a caller can't replace it. The dialog holds no open flag itself: close has to make the
  // caller pass isOpen as false.
  return (
    <Modal {...modal} onBackdropClick={close}>
      <div role="dialog" aria-label={title} class="zq-floating gallery-dialog" onKeyDown={handleKey}>
        <h3>{title}</h3>
        {children}
      </div>
    </Modal>
  );
}

interface DialogProps {
  title: string;
  close(): void;
}

function MachineMenu({ onCommand }: { onCommand(name: string): void }) {
  const [isOpen, setIsOpen] = useState(false);
  const [isAsking, setIsAsking] = useState(false);
  // 'Out' is reported from here alone, after the question has been confirmed. The menu item merely
  // opens the question, while 'Start' and 'Stop' are reported at once.
  const takeOut = () => {
    setIsAsking(false);
    onCommand('Out');
  };
  const anchorRef = useRef<HTMLButtonElement>(null);
  return (
    <>
      <button
        ref={anchorRef}
        type="button"
        class={CLASSES}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        Machine
      </button>
      <Menu isOpen={isOpen} anchorRef={anchorRef} onClose={() => setIsOpen(false)}>
        <MenuItem label="Start" onAction={() => onCommand('Start')} />
        <MenuItem label="Stop after this part" onAction={() => onCommand('Stop')} />
        <MenuItem label="Calibrate" isDisabled />
        <MenuDivider />
        <MenuItem label="Take out of service" variant="destructive" onAction={() => setIsAsking(true)} />
      </Menu>
      <Dialog title="Take the machine out of service?" isOpen={isAsking} close={() => setIsAsking(false)}>
        <button type="button" class="zq-button zq-button-solid-chrome" onClick={takeOut}>
          Take it out
        </button>
      </Dialog>
    </>
  );
}

const lines = new ArrayDataProvider(
  ['Line 1', 'Line 2', 'Line 3'].map((label, index) => ({ value: index + 1, label })),
  { keyAttributes: 'value' },
);

const SHIFTS = ['Early', 'Late', 'Night'].map((name) => ({
  data: { name },
  key: name,
  metadata: { key: name },
}));
/**
 * Describes the whole list as one page: it starts at 0 and its total equals the number of entries,
 * so there is nothing further to fetch.
 */
const shifts = { offset: 0, data: SHIFTS, totalSize: SHIFTS.length };

function MachineDialog({ onCommand }: { onCommand(name: string): void }) {
  const [isOpen, setIsOpen] = useState(false);
  // Holds just the key. SelectSingle wants the whole entry, which is looked up by that key at each
  // render; undefined finds none and leaves the field without a choice.
  const [shift, setShift] = useState<string | undefined>('Late');
  // Closing undoes nothing: the shift is kept in this component, outside the dialog, and is still
  // chosen when the dialog opens again.
  const close = () => setIsOpen(false);
  return (
    <>
      <button type="button" class={CLASSES} onClick={() => setIsOpen(true)}>
        Move…
      </button>
      <Dialog title="Move the machine" isOpen={isOpen} close={close}>
        <zq-select-single label-hint="Line" data={lines} value={2} />
        <SelectSingle
          label="After the shift"
          data={shifts}
          itemText="name"
          valueItem={SHIFTS.find(({ key }) => key === shift)}
          onCommit={({ value }) => setShift(value)}
        />
        <div class="gallery-row gallery-commands">
          <MachineMenu onCommand={onCommand} />
          <TipButton tip="Nothing moves before the shift ends.">When?</TipButton>
          <button type="button" class="zq-button zq-button-solid-chrome" onClick={close}>
            Done
          </button>
        </div>
      </Dialog>
    </>
  );
}

/** @zqmetadata translationBundles ["@kestavo/kestavotorvik-vdom"] */
@customElement('gallery-surfaces')
export class Surfaces extends Component<SurfacesProps> {
  override render({ onZqCommand }: SurfacesProps) {
    // Both menus share this one reporter. With no listener bound, the optional call does nothing.
    const report = (name: string) => onZqCommand?.({ name });
    return (
      <Root class="gallery-row gallery-commands">
        <MachineMenu onCommand={report} />
        <MachineDialog onCommand={report} />
        <TipButton tip="Shown to everybody on the shift">Share</TipButton>
      </Root>
    );
  }
}

export const view = `
<h2>A menu, a modal with selects and a menu in it, a tip</h2>
<gallery-surfaces on-zq-command="[[note]]"></gallery-surfaces>
<p>Last command: <zq-bind-text value="[[last]]"></zq-bind-text></p>`;

export default class PackSurfaces {
  readonly last = ko.observable('none');
  /**
   * An arrow function, because the binding is handed the function alone and this must still be the
   * view model.
   */
  readonly note = ({ detail }: CustomEvent<{ name: string }>) => this.last(detail.name);
}
