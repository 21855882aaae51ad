import { Component, createRef, h, type JSX } from 'preact';
import { PopupService } from './popup-service';
import { placePopup } from './position/place-popup';
import type { AnyPosition } from './position/position';

export interface VPopupProps {
  /** Where the popup stands. */
  position: AnyPosition;
  /** Class names for the popup's layer, separated by blanks. */
  layerSelectors?: string;
  /** Called with each press, tap or change of focus while the popup is open, in it or outside. */
  autoDismiss?(event: Event): void;
  /** The popup: a single element. */
  children: JSX.Element;
}

/** Opens its only child as a popup for as long as it is rendered. */
export class VPopup extends Component<VPopupProps> {
  readonly #rootRef = createRef<HTMLElement>();
  #popup?: HTMLElement;

  override render({ children }: VPopupProps): JSX.Element {
    return h('div', { ref: this.#rootRef, style: { display: 'none' } }, children);
  }

  override componentDidMount(): void {
    this.#open();
  }

  override componentDidUpdate(): void {
    if (this.#popup?.isConnected) this.#place();
    else if (this.#rootRef.current?.isConnected) {
      // The child is another element now, which stands where the earlier one left.
      this.#close();
      this.#open();
    }
  }

  override componentWillUnmount(): void {
    this.#close();
  }

  #open(): void {
    const launcher = this.#rootRef.current as HTMLElement;
    const popup = launcher.firstElementChild as HTMLElement;
    this.#popup = popup;
    PopupService.getInstance().open({
      popup,
      launcher,
      position: this.props.position,
      layerSelectors: this.props.layerSelectors,
      customElement: true,
      events: {
        refresh: () => this.#place(),
        autoDismiss: (event) => this.props.autoDismiss?.(event),
      },
    });
  }

  #close(): void {
    if (this.#popup) PopupService.getInstance().closeImplicitly({ popup: this.#popup });
  }

  #place(): void {
    if (!this.#popup) return;
    placePopup(this.#popup, this.props.position);
    PopupService.getInstance().triggerOnDescendents(this.#popup, 'refresh');
  }
}
