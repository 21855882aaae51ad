/** `zq-drawer-layout`: content with drawers at its sides and below it. */
import { Component, createRef } from 'preact';
import { DomUtils } from 'zqs/zqdomutils';
import type { AnyPosition } from 'zqs/zqpopupcore';
import { getPressedKey } from 'zqs/zqpressedkey';
import { customElement, type ObservedGlobalProps, Root } from 'zqs/zqvcomponent';
import { getViewportModes, resolveDisplayMode, type ViewportModes } from './display-modes';
import { type DisplayMode, DrawerConstants, type DrawerEdge } from './drawer-constants';
import { type DrawerLayoutProps, metadata } from './drawer-layout-props';
import { DrawerUtils } from './drawer-utils';
import { OverlayDrawer } from './overlay-drawer';
import { ReflowDrawer } from './reflow-drawer';

export type { DrawerDisplay } from './display-modes';
export type { DrawerLayoutProps };

type Props = DrawerLayoutProps & ObservedGlobalProps<'role'>;

/**
 * Both fields decide what is rendered; the drawers' own progress is kept in the drawer objects.
 */
interface State {
  viewport: ViewportModes;
  /** How the drawers show that are open, or still on their way out. */
  shown: Partial<Record<DrawerEdge, DisplayMode>>;
}

/**
 * The order matters in `#follow`: of several drawers opened at once, the last in this list counts
 * as the last opened.
 */
const EDGES = ['start', 'end', 'bottom'] as const;

/**
 * Props say what the page wants, `shown` says what is rendered, and the two may differ for a
 * while. An edge enters `shown` when it is opened; after the rendering `#follow` tells its drawer
 * object to catch up. A drawer that is to close stays in `shown` until that object calls
 * `handleClosed`, so it can still be seen sliding out.
 */
@customElement('zq-drawer-layout')
export class DrawerLayout extends Component<Props, State> {
  static override defaultProps = {
    startOpened: false,
    endOpened: false,
    bottomOpened: false,
    startDisplay: 'auto',
    endDisplay: 'auto',
    bottomDisplay: 'auto',
  } satisfies DrawerLayoutProps;
  static _metadata = metadata;

  /** A drawer that is to stand beside the content in place of above it, or the other way round, closes first. */
  static override getDerivedStateFromProps(props: Props, { viewport, shown }: State): Partial<State> {
    const next = { ...shown };
    for (const edge of EDGES) {
      const mode = resolveDisplayMode(edge, props[`${edge}Display`] ?? 'auto', viewport);
      // A shown drawer changes its mode at once only within the same kind: "overlay" becomes
      // "full-overlay" directly. From "overlay" to "reflow" the old mode stays until the drawer
      // has closed and its entry is cleared; if it is still wanted, this line then enters it as
      // "reflow".
      const canShow = shown[edge] ? isFloating(shown[edge]) === isFloating(mode) : props[`${edge}Opened`];
      if (canShow) next[edge] = mode;
    }
    return { shown: next };
  }

  override state: State = { viewport: getViewportModes(), shown: {} };
  readonly #middleRef = createRef<HTMLDivElement>();
  readonly #mainRef = createRef<HTMLDivElement>();
  readonly #drawerRefs = {
    start: createRef<HTMLDivElement>(),
    end: createRef<HTMLDivElement>(),
    bottom: createRef<HTMLDivElement>(),
  };
  /**
   * Both kinds exist for each edge from the start, so a change of mode merely changes which one is
   * told to update.
   */
  readonly #drawers = {
    start: this.#makeDrawers('start'),
    end: this.#makeDrawers('end'),
    bottom: this.#makeDrawers('bottom'),
  };
  /** Stands above the others. */
  #lastOpened: DrawerEdge = 'bottom';
  /**
   * Set while a change of the window waits to be followed.
   */
  #resizeTimer?: ReturnType<typeof setTimeout>;

  override render({ children }: Props) {
    return (
      <Root>
        {this.#renderDrawer('start')}
        <div class={DrawerConstants.middleSectionSelector} ref={this.#middleRef}>
          <div class={DrawerConstants.mainContentSelector} ref={this.#mainRef}>
            {children}
          </div>
          {this.#renderDrawer('bottom')}
        </div>
        {this.#renderDrawer('end')}
      </Root>
    );
  }

  #renderDrawer(edge: DrawerEdge) {
    // Without a mode there is no element, and the ref is empty. The wrapper is what a reflow
    // drawer resizes; the inner element is the drawer itself. Its tabindex of -1 lets a floating
    // drawer take the focus without being a tab stop.
    const mode = this.state.shown[edge];
    if (!mode) return null;
    const isDialog = isFloating(mode);
    return (
      <div key={edge} class={`zq-drawer-wrapper zq-drawer-wrapper-${edge}`}>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are for floating drawers, which are dialogs */}
        <div
          ref={this.#drawerRefs[edge]}
          class={DrawerUtils.getStyleClassesMapAsString({
            [DrawerConstants.styleReflow]: !isDialog,
            [DrawerConstants.styleOverlay]: isDialog,
            [DrawerConstants.styleDisplayMode('full-overlay')]: mode === 'full-overlay',
            ...DrawerUtils.getCommonStyleClasses(edge),
          })}
          role={this.props.role ?? (isDialog ? 'dialog' : undefined)}
          tabIndex={isDialog ? -1 : undefined}
          onKeyDown={(event) => this.#handleKeyDown(edge, event)}
        >
          {this.props[edge]}
        </div>
      </div>
    );
  }

  override componentDidMount(): void {
    window.addEventListener('resize', this.#handleWindowResize);
    // After the report: browsers call it an error to change other sizes meanwhile.
    DomUtils.addResizeListener(this.#middleRef.current!, this.#refresh, 1, true);
    // Compared with empty props, drawers that are open from the start count as newly opened.
    this.#follow({});
  }

  /**
   * Runs after changes of state too. That is how a drawer cleared by `#handleClosed` opens again
   * in its new kind.
   */
  override componentDidUpdate(before: Props): void {
    this.#follow(before);
  }

  override componentWillUnmount(): void {
    window.removeEventListener('resize', this.#handleWindowResize);
    clearTimeout(this.#resizeTimer);
    DomUtils.removeResizeListener(this.#middleRef.current!, this.#refresh);
    // Reflow drawers need no such call, as they stand in the layout's own tree and go with it.
    for (const edge of this.#getFloatingEdges()) this.#drawers[edge].overlay.closeAtOnce();
  }

  #isOpened(edge: DrawerEdge): boolean {
    return Boolean(this.props[`${edge}Opened`]);
  }

  /**
   * Goes by the state and not by the props, so drawers on their way out are included.
   */
  #getFloatingEdges(): DrawerEdge[] {
    return EDGES.filter((edge) => isFloating(this.state.shown[edge]));
  }

  /** Has each drawer do what the page wants of it. */
  #follow(before: Props): void {
    const isNew = (edge: DrawerEdge) => this.#isOpened(edge) && !before[`${edge}Opened`];
    this.#lastOpened = EDGES.findLast(isNew) ?? this.#lastOpened;
    // The last opened comes last: with "end" newly opened the order is start, bottom, end. If none
    // is new, the earlier one keeps its place.
    for (const edge of [...EDGES.filter((other) => other !== this.#lastOpened), this.#lastOpened]) {
      const mode = this.state.shown[edge];
      if (isFloating(mode)) this.#drawers[edge].overlay.update(isNew(edge));
      else if (mode) this.#drawers[edge].reflow.update();
    }
  }

  /**
   * The two kinds share one owner object, and with it the remembered opener, so the focus can
   * still return there after a change of kind. The functions read refs and props when called, as
   * both change over time.
   */
  #makeDrawers(edge: DrawerEdge) {
    const owner = {
      edge,
      getElement: () => this.#drawerRefs[edge].current!,
      isOpened: () => this.#isOpened(edge),
      isReshaping: () => this.#isReshaping(edge),
      handleClosed: () => this.#handleClosed(edge),
      getPosition: () => this.#getPosition(edge),
      getOptions: () => ({ layerSelectors: DrawerConstants.DrawerLayoutStyleSurrogate }),
      getArea: () => this.#middleRef.current!,
      resize: () => this.#resize(edge),
      askToClose: () => this.props.onZqBeforeClose?.({ edge }),
      reportClosed: () => this.#reportClosed(edge),
    };
    return { reflow: new ReflowDrawer(owner), overlay: new OverlayDrawer(owner) };
  }

  #isReshaping(edge: DrawerEdge): boolean {
    const mode = resolveDisplayMode(edge, this.props[`${edge}Display`] ?? 'auto', this.state.viewport);
    return isFloating(mode) !== isFloating(this.state.shown[edge]);
  }

  #handleClosed(edge: DrawerEdge): void {
    // The same element is kept if the drawer comes back at once in the other kind, and sizes set
    // by `#resize` would then still apply to it.
    this.#drawerRefs[edge].current?.removeAttribute('style');
    this.setState(({ shown }) => ({ shown: { ...shown, [edge]: undefined } }));
  }

  #getPosition(edge: DrawerEdge): AnyPosition {
    const corner = edge === 'bottom' ? 'start bottom' : `${edge} top`;
    return { my: corner, at: corner, of: this.#mainRef.current!, collision: 'none' };
  }

  /** Floating drawers are as high or as wide as what they cover. */
  #resize(edge: DrawerEdge): void {
    const middle = this.#middleRef.current!;
    const { style } = this.#drawerRefs[edge].current!;
    const isWide = edge === 'bottom' || this.state.shown[edge] === 'full-overlay';
    // `bottom` counts from the top of the window, so it shrinks by what is scrolled; adding that
    // again keeps the limit steady. At 400 unscrolled the limit is 400px; after scrolling by 120
    // it is 280 + 120, again 400px.
    const { width, bottom } = middle.getBoundingClientRect();
    style.width = isWide ? `${width}px` : '';
    // Nobody can scroll to what lies above the page.
    if (edge === 'bottom') style.maxHeight = `${bottom + getScrolledHeight(middle)}px`;
    else style.height = `${DrawerUtils.getElementHeight(middle)}px`;
  }

  /**
   * A field and not a method, since the same function must be given to add and to remove the
   * listener.
   */
  readonly #refresh = () => {
    for (const edge of this.#getFloatingEdges()) this.#drawers[edge].overlay.refresh();
  };

  /** A window that is pulled larger passes many sizes. Drawers follow those at which it rests for a moment. */
  readonly #handleWindowResize = () => {
    // The first event starts the wait and later ones join it without extending it. The size is
    // read when the time is up, and an event after that starts a new wait, so the final size is
    // not missed.
    this.#resizeTimer ??= setTimeout(() => {
      this.#resizeTimer = undefined;
      // The drawers are refreshed after the rendering, because their size depends on the new mode.
      this.setState({ viewport: getViewportModes() }, this.#refresh);
    }, DrawerConstants.animationDuration + 50);
  };

  #handleKeyDown(edge: DrawerEdge, event: KeyboardEvent): void {
    // A key that something inside has already used is left alone. Marking it as used below tells
    // the same to handlers further out.
    const isForDrawer = isFloating(this.state.shown[edge]) && !event.defaultPrevented;
    if (!isForDrawer || getPressedKey(event) !== DrawerConstants.keys.ESC) return;
    event.preventDefault();
    this.#drawers[edge].overlay.requestClose();
  }

  #reportClosed(edge: DrawerEdge): void {
    const { onStartOpenedChanged, onEndOpenedChanged, onBottomOpenedChanged } = this.props;
    const report = { start: onStartOpenedChanged, end: onEndOpenedChanged, bottom: onBottomOpenedChanged };
    report[edge]?.(false);
  }
}

/**
 * A closed edge has no mode and counts as not floating, just like "reflow".
 */
function isFloating(mode?: DisplayMode): boolean {
  return mode !== undefined && mode !== 'reflow';
}

/** How far the page and its parts around the element are scrolled in all. */
function getScrolledHeight(element: Element | null): number {
  // Climbs to the root element, whose own scrolling is that of the page: a part scrolled by 120 in
  // a page scrolled by 30 gives 150.
  return element ? element.scrollTop + getScrolledHeight(element.parentElement) : 0;
}
