/** `zq-drawer-popup`: content that slides in from an edge of the window, above the page. */
import { Component, createRef, type JSX } from 'preact';
import { type AnyPosition, getDismissal } from 'zqs/zqpopupcore';
import { getPressedKey } from 'zqs/zqpressedkey';
import { TouchGestures } from 'zqs/zqtouchgestures';
import {
  type CancelableAction,
  customElement,
  type MetadataOf,
  type PropertyChanged,
  Root,
  type Slot,
} from 'zqs/zqvcomponent';
import { FloatingDrawer } from './floating-drawer';
import { DrawerConstants, type DrawerEdge, DrawerUtils } from './zqdrawerutils';

export interface DrawerPopupProps {
  /** Whether the drawer is open. Default: false. */
  opened?: boolean;
  onOpenedChanged?: PropertyChanged<boolean>;
  /** The edge of the window that the drawer comes from. Default: "start". */
  edge?: DrawerEdge;
  /** "modal", the default, covers the page while the drawer is open. */
  modality?: 'modal' | 'modeless';
  /** "focus-loss", the default, closes the drawer when the user goes on elsewhere. */
  autoDismiss?: 'focus-loss' | 'none';
  /** "swipe", the default, lets the user push the drawer back to its edge. */
  closeGesture?: 'swipe' | 'none';
  children?: Slot;
  /** Raised before the user closes the drawer. A listener that cancels it keeps the drawer open. */
  onZqBeforeClose?: CancelableAction;
}

declare global {
  interface TorvikComponents {
    'zq-drawer-popup': { props: DrawerPopupProps };
  }
}

const metadata: MetadataOf<DrawerPopupProps> = {
  properties: {
    opened: { type: 'boolean', writeback: true },
    edge: { type: 'string', enumValues: ['start', 'end', 'bottom'] },
    modality: { type: 'string', enumValues: ['modal', 'modeless'] },
    autoDismiss: { type: 'string', enumValues: ['focus-loss', 'none'] },
    closeGesture: { type: 'string', enumValues: ['swipe', 'none'] },
  },
  events: { zqBeforeClose: { cancelable: true } },
  slots: { '': {} },
  extension: { _OBSERVED_GLOBAL_PROPS: ['role'] },
};

type Props = DrawerPopupProps & Pick<JSX.HTMLAttributes<HTMLElement>, 'role'>;

@customElement('zq-drawer-popup')
export class DrawerPopup extends Component<Props, { isShown: boolean }> {
  static override defaultProps = {
    opened: false,
    edge: 'start',
    modality: 'modal',
    autoDismiss: 'focus-loss',
    closeGesture: 'swipe',
  } satisfies DrawerPopupProps;
  static _metadata = metadata;

  /** A drawer that slides out still shows what is in it. */
  override state = { isShown: false };
  readonly rootRef = createRef<HTMLElement>();
  readonly #drawer = this.#makeDrawer();
  #gestures?: TouchGestures;
  /** The user's wish to close is being decided. */
  #isAsking = false;

  override render({ opened, role, children }: Props) {
    if (!opened && !this.state.isShown) return <Root ref={this.rootRef} />;
    return (
      <Root
        ref={this.rootRef}
        class={`zq-drawer-popup ${DrawerUtils.getStyleClasses(this.#edge, this.#getMode())}`}
        tabIndex={-1}
        role={role ?? 'dialog'}
        onKeyDown={this.#handleKeyDown}
      >
        <div class="zq-drawer-full-height">{children}</div>
      </Root>
    );
  }

  override componentDidMount(): void {
    window.addEventListener('resize', this.#handleResize);
    this.#follow();
  }

  override componentDidUpdate(): void {
    this.#follow();
  }

  override componentWillUnmount(): void {
    window.removeEventListener('resize', this.#handleResize);
    this.#gestures?.destroy();
    this.#drawer.closeAtOnce();
  }

  get #edge(): DrawerEdge {
    return this.props.edge ?? 'start';
  }

  #makeDrawer(): FloatingDrawer {
    const getEdge = () => this.#edge;
    return new FloatingDrawer({
      get edge() {
        return getEdge();
      },
      getElement: () => this.rootRef.current!,
      isWanted: () => Boolean(this.props.opened),
      getPosition: () => this.#getPosition(),
      getOptions: () => ({
        modality: this.props.modality,
        layerSelectors: `${DrawerConstants.DrawerPopupStyleSurrogate}${this.props.modality === 'modal' ? ' zq-drawer-modal' : ''}`,
      }),
      handleDismissal: (event) => {
        if (this.props.autoDismiss === 'none') return;
        if (getDismissal(event, this.rootRef.current!, null) !== 'stay') this.#askToClose();
      },
      handleLoss: () => this.props.onOpenedChanged?.(false),
      handleClosed: () => this.setState({ isShown: false }),
    });
  }

  #getPosition(): AnyPosition {
    const corner = this.#edge === 'bottom' ? 'center bottom' : `${this.#edge} top`;
    return { my: corner, at: corner, of: 'window', collision: 'none' };
  }

  #getMode() {
    const isNarrow = DrawerUtils.getViewportResolvedDisplayMode() === 'full-overlay';
    const isLow = DrawerUtils.getViewportResolvedDisplayModeVertical() === 'full-overlay';
    return isNarrow || (isLow && this.#edge === 'bottom') ? 'full-overlay' : 'overlay';
  }

  #follow(): void {
    const { opened, closeGesture } = this.props;
    if (opened && !this.state.isShown) this.setState({ isShown: true });
    this.#drawer.update();
    const takesSwipes = Boolean(opened) && closeGesture === 'swipe';
    if (takesSwipes === (this.#gestures !== undefined)) return;
    this.#gestures?.destroy();
    this.#gestures = takesSwipes ? this.#listenToSwipes() : undefined;
  }

  /** Back to the edge that the drawer came from. */
  #listenToSwipes(): TouchGestures {
    const root = this.rootRef.current!;
    if (this.#edge === 'bottom') {
      return new TouchGestures(root, { swipe: 'down' }).on('swipedown', () => this.#askToClose());
    }
    const isLeft = (this.#edge === 'start') !== DrawerUtils.isRTL();
    const direction = isLeft ? 'left' : 'right';
    return new TouchGestures(root, { swipe: direction }).on(`swipe${direction}`, () => this.#askToClose());
  }

  readonly #handleResize = () => {
    if (!this.props.opened) return;
    this.forceUpdate();
    this.#drawer.refresh();
  };

  readonly #handleKeyDown = (event: KeyboardEvent) => {
    if (event.defaultPrevented || getPressedKey(event) !== 'Escape') return;
    event.preventDefault();
    this.#askToClose();
  };

  async #askToClose(): Promise<void> {
    if (this.#isAsking || !this.props.opened) return;
    this.#isAsking = true;
    try {
      await this.props.onZqBeforeClose?.();
      this.props.onOpenedChanged?.(false);
    } catch {
      // A listener wants the drawer to stay.
    } finally {
      this.#isAsking = false;
    }
  }
}
