/** `zq-drawer-popup`: content that slides in from an edge of the window, above the page. */
import { Component, createRef } from 'preact';
import { type AnyPosition, letKeysScroll, type PopupOptions, wrapTab } from 'zqs/zqpopupcore';
import { getPressedKey } from 'zqs/zqpressedkey';
import {
  type CancelableAction,
  customElement,
  type MetadataOf,
  type ObservedGlobalProps,
  type PropertyChanged,
  Root,
  type Slot,
} from 'zqs/zqvcomponent';
import { followSwipes } from './closing-swipe';
import { getViewportModes } from './display-modes';
import { DrawerConstants, type DrawerEdge } from './drawer-constants';
import { DrawerUtils } from './drawer-utils';
import { OverlayDrawer } from './overlay-drawer';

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
  /**
   * The content. Where the drawer has no `aria-label`, that of the content or else its first heading names it for screen
   * readers.
   */
  children?: Slot;
  /** Raised before the user closes the drawer. A listener that cancels it keeps the drawer open. */
  onZqBeforeClose?: CancelableAction;
}

declare global {
  interface TorvikComponents {
    /** A drawer that slides in from an edge above the page. */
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

type Props = DrawerPopupProps & ObservedGlobalProps<'role'>;

interface State {
  /** The drawer is open or still on its way out. */
  isShown: boolean;
}

@customElement('zq-drawer-popup')
export class DrawerPopup extends Component<Props, State> {
  static override defaultProps = {
    opened: false,
    edge: 'start',
    modality: 'modal',
    autoDismiss: 'focus-loss',
    closeGesture: 'swipe',
  } satisfies DrawerPopupProps;
  static _metadata = metadata;

  static override getDerivedStateFromProps({ opened }: Props, { isShown }: State): State {
    return { isShown: isShown || Boolean(opened) };
  }

  override state: State = { isShown: false };
  readonly rootRef = createRef<HTMLElement>();
  readonly #contentRef = createRef<HTMLDivElement>();
  readonly #drawer = this.#makeDrawer();
  #stopSwipes?: () => void;

  override render({ role, children }: Props) {
    if (!this.state.isShown) return <Root ref={this.rootRef} />;
    const edge = this.#edge;
    return (
      <Root
        ref={this.rootRef}
        class={DrawerUtils.getStyleClassesMapAsString({
          [DrawerConstants.styleDisplayMode('full-overlay')]: isWindowSmall(edge),
          ...DrawerUtils.getCommonStyleClasses(edge),
        })}
        tabIndex={-1}
        role={role ?? 'dialog'}
        onKeyDown={this.#handleKeyDown}
      >
        <div class="zq-drawer-full-height" ref={this.#contentRef}>
          {children}
        </div>
      </Root>
    );
  }

  override componentDidMount(): void {
    window.addEventListener('resize', this.#handleWindowResize);
    this.#follow();
  }

  override componentDidUpdate({ edge, modality }: Props): void {
    this.#follow();
    if (edge === this.props.edge && modality === this.props.modality) return;
    this.#endSwipes();
    this.#followSwipes();
    this.#drawer.applyOptions();
    this.#drawer.refresh();
  }

  override componentWillUnmount(): void {
    window.removeEventListener('resize', this.#handleWindowResize);
    this.#endSwipes();
    this.#drawer.closeAtOnce();
  }

  get #edge(): DrawerEdge {
    return this.props.edge ?? 'start';
  }

  #follow(): void {
    if (this.state.isShown) this.#drawer.update();
    this.#followSwipes();
  }

  #makeDrawer(): OverlayDrawer {
    const getEdge = () => this.#edge;
    return new OverlayDrawer({
      get edge() {
        return getEdge();
      },
      getElement: () => this.rootRef.current!,
      isOpened: () => Boolean(this.props.opened),
      handleClosed: () => this.setState({ isShown: false }),
      getPosition: () => this.#getPosition(),
      getOptions: () => this.#getOptions(),
      handleDismissal: () => {
        if (this.props.autoDismiss !== 'none') this.#drawer.requestClose();
      },
      askToClose: () => this.props.onZqBeforeClose?.(),
      reportClosed: () => this.props.onOpenedChanged?.(false),
    });
  }

  #getOptions(): Pick<PopupOptions, 'modality' | 'layerSelectors'> {
    const { modality } = this.props;
    const layerClass = DrawerConstants.DrawerPopupStyleSurrogate;
    return {
      modality,
      layerSelectors: modality === 'modal' ? `${layerClass} zq-drawer-modal` : layerClass,
    };
  }

  #getPosition(): AnyPosition {
    const corner = this.#edge === 'bottom' ? 'center bottom' : `${this.#edge} top`;
    return { my: corner, at: corner, of: 'window', collision: 'none' };
  }

  #followSwipes(): void {
    const { opened, closeGesture } = this.props;
    if (!opened || closeGesture !== 'swipe') this.#endSwipes();
    else
      this.#stopSwipes ??= followSwipes(this.rootRef.current!, this.#edge, () => this.#drawer.requestClose());
  }

  #endSwipes(): void {
    this.#stopSwipes?.();
    this.#stopSwipes = undefined;
  }

  readonly #handleWindowResize = () => {
    if (this.state.isShown) this.forceUpdate(this.#drawer.refresh);
  };

  readonly #handleKeyDown = (event: KeyboardEvent) => {
    if (event.defaultPrevented) return;
    letKeysScroll(this.#contentRef.current!);
    if (getPressedKey(event) === DrawerConstants.keys.ESC) {
      event.preventDefault();
      this.#drawer.requestClose();
    } else if (this.props.modality === 'modal') wrapTab(event, this.rootRef.current!);
  };
}

/** Whether the window is too small to show much of the page beside the drawer. */
function isWindowSmall(edge: DrawerEdge): boolean {
  const { horizontal, vertical } = getViewportModes();
  return horizontal === 'full-overlay' || (edge === 'bottom' && vertical === 'full-overlay');
}
