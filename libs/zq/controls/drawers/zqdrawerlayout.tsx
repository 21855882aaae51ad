/** `zq-drawer-layout`: content with drawers at its sides and below it. */
import { Component, createRef, type JSX } from 'preact';
import { AnimationUtils } from 'zqs/zqanimation';
import { Context } from 'zqs/zqcontext';
import type { AnyPosition } from 'zqs/zqpopupcore';
import { getPressedKey } from 'zqs/zqpressedkey';
import {
  type CancelableAction,
  customElement,
  type MetadataOf,
  type PropertyChanged,
  Root,
  type Slot,
} from 'zqs/zqvcomponent';
import { FloatingDrawer } from './floating-drawer';
import { type DisplayMode, DrawerConstants, type DrawerEdge, DrawerUtils } from './zqdrawerutils';

/** "reflow" takes room from the content, "overlay" covers it; "auto" does the one where there is room, else the other. */
export type DrawerDisplay = 'auto' | 'overlay' | 'reflow';

export interface DrawerLayoutProps {
  /** Whether each of the drawers is open. Default: false. */
  startOpened?: boolean;
  endOpened?: boolean;
  bottomOpened?: boolean;
  onStartOpenedChanged?: PropertyChanged<boolean>;
  onEndOpenedChanged?: PropertyChanged<boolean>;
  onBottomOpenedChanged?: PropertyChanged<boolean>;
  /** How each of the drawers shows. Default: "auto". */
  startDisplay?: DrawerDisplay;
  endDisplay?: DrawerDisplay;
  bottomDisplay?: DrawerDisplay;
  /** The content of the drawers. */
  start?: Slot;
  end?: Slot;
  bottom?: Slot;
  children?: Slot;
  /** Raised before the user closes a drawer. A listener that cancels it keeps the drawer open. */
  onZqBeforeClose?: CancelableAction<{ edge: DrawerEdge }>;
}

declare global {
  interface TorvikComponents {
    'zq-drawer-layout': { props: DrawerLayoutProps };
  }
}

const OPENED = { type: 'boolean', writeback: true } as const;
const DISPLAY: { type: 'string'; enumValues: DrawerDisplay[] } = {
  type: 'string',
  enumValues: ['auto', 'overlay', 'reflow'],
};

const metadata: MetadataOf<DrawerLayoutProps> = {
  properties: {
    startOpened: OPENED,
    endOpened: OPENED,
    bottomOpened: OPENED,
    startDisplay: DISPLAY,
    endDisplay: DISPLAY,
    bottomDisplay: DISPLAY,
  },
  events: { zqBeforeClose: { cancelable: true } },
  slots: { '': {}, start: {}, end: {}, bottom: {} },
  extension: { _OBSERVED_GLOBAL_PROPS: ['role'] },
};

type Props = DrawerLayoutProps & Pick<JSX.HTMLAttributes<HTMLElement>, 'role'>;

const EDGES = ['start', 'end', 'bottom'] as const;

/** How a drawer shows until it has closed. One that is to show otherwise closes first. */
type ShownModes = Partial<Record<DrawerEdge, DisplayMode>>;

@customElement('zq-drawer-layout')
export class DrawerLayout extends Component<Props, { shown: ShownModes }> {
  static override defaultProps = {
    startOpened: false,
    endOpened: false,
    bottomOpened: false,
    startDisplay: 'auto',
    endDisplay: 'auto',
    bottomDisplay: 'auto',
  } satisfies DrawerLayoutProps;
  static _metadata = metadata;

  override state: { shown: ShownModes } = { shown: {} };
  readonly #middle = createRef<HTMLDivElement>();
  readonly #main = createRef<HTMLDivElement>();
  readonly #elements = {
    start: createRef<HTMLDivElement>(),
    end: createRef<HTMLDivElement>(),
    bottom: createRef<HTMLDivElement>(),
  };
  readonly #drawers = {
    start: this.#makeDrawer('start'),
    end: this.#makeDrawer('end'),
    bottom: this.#makeDrawer('bottom'),
  };
  /** The drawers that collapse beside the content. */
  readonly #collapsing = new Set<DrawerEdge>();

  override render({ children }: Props) {
    return (
      <Root class="zq-drawer-layout">
        {this.#renderDrawer('start')}
        <div class={DrawerConstants.middleSectionSelector} ref={this.#middle}>
          <div class={DrawerConstants.mainContentSelector} ref={this.#main}>
            {children}
          </div>
          {this.#renderDrawer('bottom')}
        </div>
        {this.#renderDrawer('end')}
      </Root>
    );
  }

  #renderDrawer(edge: DrawerEdge) {
    const mode = this.state.shown[edge];
    if (!mode) return null;
    const isFloating = mode !== 'reflow';
    return (
      <div key={edge} class="zq-drawer-wrapper">
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are for floating drawers, which are dialogs */}
        <div
          ref={this.#elements[edge]}
          class={`zq-drawer ${DrawerUtils.getStyleClasses(edge, mode)}`}
          role={this.props.role ?? (isFloating ? 'dialog' : undefined)}
          tabIndex={isFloating ? -1 : undefined}
          onKeyDown={(event) => this.#handleKeyDown(edge, event)}
        >
          {this.props[edge]}
        </div>
      </div>
    );
  }

  override componentDidMount(): void {
    window.addEventListener('resize', this.#handleResize);
    this.#follow({});
  }

  override componentDidUpdate(_props: Props, { shown }: { shown: ShownModes }): void {
    this.#follow(shown);
  }

  override componentWillUnmount(): void {
    window.removeEventListener('resize', this.#handleResize);
    for (const edge of EDGES) if (this.#elements[edge].current) this.#drawers[edge].closeAtOnce();
  }

  #isOpened(edge: DrawerEdge): boolean {
    return Boolean(this.props[`${edge}Opened`]);
  }

  /** How a drawer is to show in the window as it is now. */
  #getWantedMode(edge: DrawerEdge): DisplayMode {
    const display = this.props[`${edge}Display`];
    if (display === 'reflow') return 'reflow';
    const horizontal = DrawerUtils.getViewportResolvedDisplayMode();
    const vertical = DrawerUtils.getViewportResolvedDisplayModeVertical();
    const modes =
      edge === 'bottom' ? (display === 'overlay' ? [vertical] : [horizontal, vertical]) : [horizontal];
    if (modes.includes('full-overlay')) return 'full-overlay';
    return display === 'overlay' || modes.includes('overlay') ? 'overlay' : 'reflow';
  }

  /** A drawer is open for as long as the page wants it, in the way that the window asks for. */
  #isWanted(edge: DrawerEdge): boolean {
    const isFloating = (mode?: DisplayMode) => mode !== undefined && mode !== 'reflow';
    return (
      this.#isOpened(edge) && isFloating(this.state.shown[edge]) === isFloating(this.#getWantedMode(edge))
    );
  }

  /** @param before what showed before the last rendering */
  #follow(before: ShownModes): void {
    const { shown } = this.state;
    for (const edge of EDGES) {
      const mode = shown[edge];
      if (!mode) {
        if (this.#isOpened(edge)) this.#setMode(edge, this.#getWantedMode(edge));
      } else if (mode !== 'reflow') {
        const wanted = this.#getWantedMode(edge);
        // Both float: nothing has to close for the other size.
        if (this.#isWanted(edge) && wanted !== mode) this.#setMode(edge, wanted);
        this.#drawers[edge].update();
      } else if (!before[edge]) this.#resizeContent(edge, 'expand');
      else if (!this.#isWanted(edge)) this.#collapse(edge);
    }
  }

  #setMode(edge: DrawerEdge, mode?: DisplayMode): void {
    this.setState(({ shown }) => ({ shown: { ...shown, [edge]: mode } }));
  }

  // Beside the content

  async #resizeContent(edge: DrawerEdge, action: 'expand' | 'collapse'): Promise<void> {
    const wrapper = this.#elements[edge].current!.parentElement!;
    const endBusyState = Context.getContext(wrapper)
      .getBusyContext()
      .addBusyState({ description: `A drawer is about to ${action}` });
    await AnimationUtils[action](wrapper, DrawerUtils.getAnimationOptions(action, edge) as object);
    endBusyState();
  }

  async #collapse(edge: DrawerEdge): Promise<void> {
    if (this.#collapsing.has(edge)) return;
    this.#collapsing.add(edge);
    await this.#resizeContent(edge, 'collapse');
    this.#collapsing.delete(edge);
    this.#setMode(edge);
  }

  // Above it

  #makeDrawer(edge: DrawerEdge): FloatingDrawer {
    return new FloatingDrawer({
      edge,
      getElement: () => this.#elements[edge].current!,
      isWanted: () => this.#isWanted(edge),
      getPosition: () => this.#getPosition(edge),
      getOptions: () => ({
        modality: 'modeless',
        layerSelectors: DrawerConstants.DrawerLayoutStyleSurrogate,
      }),
      resize: () => this.#resize(edge),
      handleLoss: () => this.#setOpened(edge, false),
      handleClosed: () => this.#setMode(edge),
    });
  }

  #getPosition(edge: DrawerEdge): AnyPosition {
    const corner = edge === 'bottom' ? 'start bottom' : `${edge} top`;
    return { my: corner, at: corner, of: this.#main.current!, collision: 'none' };
  }

  /** Floating drawers are as high or as wide as what they cover. */
  #resize(edge: DrawerEdge): void {
    const { height, width } = this.#middle.current!.getBoundingClientRect();
    const { style } = this.#elements[edge].current!;
    if (edge === 'bottom') style.width = `${width}px`;
    else style.height = `${height}px`;
  }

  readonly #handleResize = () => {
    this.#follow(this.state.shown);
    for (const edge of EDGES) if (this.#elements[edge].current) this.#drawers[edge].refresh();
  };

  #handleKeyDown(edge: DrawerEdge, event: KeyboardEvent): void {
    const isFloating = this.state.shown[edge] !== 'reflow';
    if (!isFloating || event.defaultPrevented || getPressedKey(event) !== 'Escape') return;
    event.preventDefault();
    this.#askToClose(edge);
  }

  async #askToClose(edge: DrawerEdge): Promise<void> {
    try {
      await this.props.onZqBeforeClose?.({ edge });
      this.#setOpened(edge, false);
    } catch {
      // A listener wants the drawer to stay.
    }
  }

  #setOpened(edge: DrawerEdge, isOpened: boolean): void {
    const { onStartOpenedChanged, onEndOpenedChanged, onBottomOpenedChanged } = this.props;
    const report = { start: onStartOpenedChanged, end: onEndOpenedChanged, bottom: onBottomOpenedChanged };
    report[edge]?.(isOpened);
  }
}
