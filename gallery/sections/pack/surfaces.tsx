import { useTooltip } from '@kestavo/kestavotorvik-vdom/hooks/UNSAFE_useTooltip';
import { Menu, MenuDivider, MenuItem } from '@kestavo/kestavotorvik-vdom/UNSAFE_Menu';
import { Modal } from '@kestavo/kestavotorvik-vdom/UNSAFE_Modal';
import ko from 'knockout';
import { Component, type ComponentChildren } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqselectsingle';
import { type Action, customElement, Root } from 'zqs/zqvcomponent';

interface SurfacesProps {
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

function MachineMenu({ onCommand }: { onCommand(name: string): void }) {
  const [isOpen, setIsOpen] = useState(false);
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
        <MenuItem label="Take out of service" variant="destructive" onAction={() => onCommand('Out')} />
      </Menu>
    </>
  );
}

const lines = new ArrayDataProvider(
  ['Line 1', 'Line 2', 'Line 3'].map((label, index) => ({ value: index + 1, label })),
  { keyAttributes: 'value' },
);

function MachineDialog({ onCommand }: { onCommand(name: string): void }) {
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  return (
    <>
      <button type="button" class={CLASSES} onClick={() => setIsOpen(true)}>
        Move…
      </button>
      <Modal isOpen={isOpen} onBackdropClick={close}>
        <div role="dialog" aria-label="Move the machine" class="zq-floating gallery-dialog">
          <h3>Move the machine</h3>
          <zq-select-single label-hint="Line" data={lines} value={2} />
          <div class="gallery-row gallery-commands">
            <MachineMenu onCommand={onCommand} />
            <TipButton tip="Nothing moves before the shift ends.">When?</TipButton>
            <button type="button" class="zq-button zq-button-solid-chrome" onClick={close}>
              Done
            </button>
          </div>
        </div>
      </Modal>
    </>
  );
}

@customElement('gallery-surfaces')
export class Surfaces extends Component<SurfacesProps> {
  override render({ onZqCommand }: SurfacesProps) {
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
<h2>A menu, a modal with a toolkit select and a menu in it, a tip</h2>
<gallery-surfaces on-zq-command="[[note]]"></gallery-surfaces>
<p>Last command: <zq-bind-text value="[[last]]"></zq-bind-text></p>`;

export default class PackSurfaces {
  readonly last = ko.observable('none');
  readonly note = ({ detail }: CustomEvent<{ name: string }>) => this.last(detail.name);
}
