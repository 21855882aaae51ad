/*
 * Draws one button for each of twenty placements, and each button opens and closes its own
 * floating panel. The page class supplies the names, the markup loops over them, and every element
 * receives one as its `placement`. Open or closed is state of the single element, so several
 * panels can be open together.
 */
import { Floating } from '@kestavo/kestavotorvik-vdom/UNSAFE_Floating';
import ko from 'knockout';
import { Component, type ComponentProps, createRef } from 'preact';
import 'zqs/zqbindings';
import { customElement, Root } from 'zqs/zqvcomponent';
import './floating.css';

type Placement = NonNullable<ComponentProps<typeof Floating>['placement']>;

interface PlacementProps {
  placement?: Placement;
}

declare global {
  interface TorvikComponents {
    'gallery-placement': { props: PlacementProps };
  }
}

/** A button with a panel at one of its sides. */
@customElement('gallery-placement')
export class GalleryPlacement extends Component<PlacementProps, { isOpen: boolean }> {
  override state = { isOpen: false };
  /**
   * The panel is placed against this button. It is rendered only after a click, by which time the
   * ref has been filled.
   */
  readonly #button = createRef<HTMLButtonElement>();

  override render({ placement = 'bottom' }: PlacementProps, { isOpen }: { isOpen: boolean }) {
    return (
      <Root>
        <button
          ref={this.#button}
          type="button"
          class="gallery-anchor"
          aria-expanded={isOpen}
          onClick={() => this.setState({ isOpen: !isOpen })}
        >
          {placement}
        </button>
        {isOpen && (
          <Floating
            anchorRef={this.#button}
            placement={placement}
            offsetValue={{ mainAxis: 10, crossAxis: 0 }}
            hasTail
            class="zq-floating gallery-panel"
          >
            {placement}
          </Floating>
        )}
      </Root>
    );
  }
}

/**
 * Names with a dash get a second form: 'top' stays alone, while 'top-start' yields 'top-start' and
 * 'top-start-corner'. Four plain names and eight doubled ones make twenty.
 */
const PLACEMENTS = ['top', 'bottom', 'start', 'end', 'top-start', 'top-end', 'bottom-start', 'bottom-end']
  .concat(['start-top', 'start-bottom', 'end-top', 'end-bottom'])
  .flatMap((placement) => (placement.includes('-') ? [placement, `${placement}-corner`] : [placement]));

export const view = `
<h2>A panel at each side of a button</h2>
<div class="gallery-placements">
  <zq-bind-for-each data="[[placements]]">
    <template data-zq-as="item">
      <gallery-placement placement="[[item.data]]"></gallery-placement>
    </template>
  </zq-bind-for-each>
</div>`;

export default class FloatingPanels {
  readonly placements = ko.observableArray(PLACEMENTS);
}
