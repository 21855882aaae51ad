import type { TreeDataProvider } from 'zqs/zqdataprovider';
import { Logger } from 'zqs/zqlogger';
import { placeKeyboardFocus } from 'zqs/zqlumo-items';
import { type PanEvent, PanZoomComponent, type ZoomEvent } from 'zqs/zqlumo-panzoomcanvas';
import {
  type CategoryHighlightEvent,
  type ComponentCallback,
  ComponentEventType,
  Container,
  type Context,
  CSSStyle,
  type Displayable,
  EventFactory,
  type FiredEvent,
  type Matrix,
  Playable,
  Rectangle,
  type SelectionEvent,
  SelectionHandler,
} from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import { animateChange } from './changes/change-animation';
import { SceneChange } from './changes/scene-change';
import { Disclosure } from './data/disclosure';
import { findHiddenEnds, readSource } from './data/reading';
import { RecordTree } from './data/record-tree';
import { buildScene, makeLayoutContext } from './data/scene-builder';
import { SourceListener } from './data/source-listener';
import { LumoDiagramDefaults } from './diagram-defaults';
import { DiagramLook } from './diagram-look';
import type { DiagramNodeRecord, DiagramOptions, DiagramSourceChange } from './diagram-options';
import type { DiagramScene, SceneObject } from './diagram-scene';
import { LumoDiagramAutomation } from './element/diagram-automation';
import { LumoDiagramEventManager } from './interaction/event-manager';
import { LinkFeedback } from './interaction/link-feedback';
import { LumoDiagramRectangle, uniteBoxes } from './layout/geometry';
import type { LumoDiagramLayoutContext } from './layout/layout-context';
import { arrangeContainers, arrangeRest, placeAll } from './layout/placing';
import { LumoDiagramLink } from './links/diagram-link';
import { LumoDiagramNode } from './nodes/diagram-node';
import { OverviewPane } from './view/diagram-overview';
import { DiagramView } from './view/diagram-view';
import { showHighlight } from './view/highlighting';

/**
 * Shows how things hang together: nodes, also inside each other, and the links between them, where a layout of the
 * application puts them.
 *
 * A render reads the data, makes a picture of them beside the one that people see, has it laid out and then lets it take
 * that one's place. The canvas stays, so that whoever moves the diagram goes on with that.
 */
export class Diagram extends PanZoomComponent<DiagramOptions> {
  readonly #manager: LumoDiagramEventManager;
  /** What people see. */
  scene: DiagramScene | null = null;
  readonly view = new DiagramView(this);
  readonly look = new DiagramLook(this.context);
  /** Nodes, and the links across containers; below them the links between nodes of the top level. */
  readonly nodesPane = new Container(this.context);
  readonly linksPane = new Container(this.context);
  /** What is being laid out to come next. */
  #change: SceneChange | null = null;
  #tree = new RecordTree();
  /** Answers to anything but the last render and the last layout come too late. */
  #renderCount = 0;
  #layoutCount = 0;
  /** How many layouts were overtaken by newer data since the last picture. */
  #lateLayouts = 0;
  #isReading = false;
  #zoomFrame = 0;
  #selection: SelectionHandler | null = null;
  /** Which selected ids are those of links, as far as that is known. A node may have the same id. */
  #areLinks = new ZqMap<unknown, boolean | undefined>();
  readonly #disclosure = new Disclosure();
  #linkFeedback: LinkFeedback | null = null;
  #overview: OverviewPane | null = null;
  #automation?: LumoDiagramAutomation;
  readonly #source = new SourceListener((type, change) => this.#followSource(type, change));
  /** What the source tells while it is being read. The records may have been given before that. */
  #changesMeanwhile: Parameters<RecordTree['applyChange']>[] = [];

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new LumoDiagramDefaults(context);
    this.#manager = new LumoDiagramEventManager(this);
    this.#manager.addListeners(this);
    this.EventManager = this.#manager;
  }

  // Options

  override SetOptions(options?: Partial<DiagramOptions> | null): void {
    const { selectionMode: mode } = (this.Options as DiagramOptions | undefined) ?? {};
    super.SetOptions(options);
    if (!options) return;
    this.view.takeOptions(this.Options);
    this.#disclosure.takeOption(this.Options.expanded);
    this.SetPanningEnabled(this.Options.panning !== 'none');
    this.SetZoomingEnabled(this.Options.zooming !== 'none');
    if (this.Options.selectionMode !== mode) this.setSelectionMode(this.Options.selectionMode);
    this.look.takeOptions(options, this.areNodesDraggable());
  }

  setSelectionMode(mode: string): void {
    const isSelectable = mode === SelectionHandler.TYPE_SINGLE || mode === SelectionHandler.TYPE_MULTIPLE;
    this.#selection = isSelectable ? new SelectionHandler(this.context, mode) : null;
    this.EventManager?.setSelectionHandler(this.#selection);
  }

  isSelectionSupported(): boolean {
    return this.#selection !== null;
  }

  getSelectionHandler(): SelectionHandler | null {
    return this.#selection;
  }

  /** Whether the records come from data providers, and so say all by themselves. */
  isDataProviderMode(): boolean {
    return this.context.isCustomElement?.() ?? false;
  }

  getAnimationDuration(): number {
    return CSSStyle.getTimeMilliseconds(this.Options.styleDefaults.animationDuration);
  }

  // The cycle

  override Render(): void {
    const canvas = this.getPanZoomCanvas();
    if (canvas) canvas.setSize(this.Width, this.Height);
    else this.#createCanvas();
    // At once, since the host asks whether the keyboard shall stop here.
    this.UpdateAriaAttributes();
    if (!this.IsResize()) this.#read();
    // What is on its way is laid out for the new size when it is there.
    else if (!this.#isReading) this.#layOut();
  }

  #createCanvas(): void {
    super.Render();
    const pane = this.getPanZoomCanvas()?.getContentPane();
    pane?.addChild(this.linksPane);
    pane?.addChild(this.nodesPane);
  }

  getZoom(): number {
    return this.getPanZoomCanvas()?.getZoom() || 1;
  }

  /** Its coordinates are those of the layout. */
  getContentPane(): Container | null {
    return this.getPanZoomCanvas()?.getContentPane() ?? null;
  }

  #read(): void {
    this.#renderCount += 1;
    this.#layoutCount += 1;
    this.#isReading = false;
    this.#changesMeanwhile = [];
    const { nodes, links, data } = this.Options;
    const source = this.isDataProviderMode() ? null : data;
    this.#source.follow(source);
    if (source) {
      const isOpen = ({ id }: DiagramNodeRecord) => this._isNodeDisclosed(id);
      this.#await(readSource(this.Options, isOpen), (tree) => {
        for (const change of this.#changesMeanwhile) tree.applyChange(...change);
        this.#disclosure.closeMissing(tree);
        this.#draw(tree);
      });
      return;
    }
    const tree = this.isDataProviderMode() ? new RecordTree({ nodes, links }) : new RecordTree();
    const search = findHiddenEnds(this.Options, tree, (record) => this.isContainer(record));
    if (search) this.#await(search, () => this.#draw(tree));
    else this.#draw(tree);
  }

  /** Goes on when something has been read, unless another render has begun meanwhile. */
  #await<T>(reading: Promise<T>, goOn: (result: T) => void): void {
    const count = this.#renderCount;
    this.#isReading = true;
    reading.then((result) => {
      if (count !== this.#renderCount) return;
      this.#isReading = false;
      this.#attempt(() => goOn(result));
    });
  }

  /** Does what nobody waits for any more. A part that fails must not keep the page busy. */
  #attempt(work: () => void): void {
    // The host draws when there is a place to do so.
    if (!this.context.isReadyToRender()) {
      this.dispatchEvent(EventFactory.newEvent(ComponentEventType.RENDER));
      return;
    }
    try {
      work();
    } catch (error) {
      Logger.error('A diagram could not be drawn: %o', error);
      this.RenderComplete();
    }
  }

  /** @param eventData what a source has told of the change that is drawn */
  #draw(tree: RecordTree, eventData?: object): void {
    this.#tree = tree;
    this.#change?.cancel();
    this.#change = null;
    const scene = buildScene(this, tree, this.look.isKept ? this.scene : null);
    this.look.isKept = true;
    scene.layoutContext = makeLayoutContext(this, scene, this.scene?.layoutContext);
    this.#change = new SceneChange(this.scene, scene);
    if (this.Options.animationOnDataChange !== 'none') this.#change.notePlaces();
    this.#layOut(eventData);
  }

  /** Has the application place everything, if it wants to. */
  #layOut(eventData?: object): void {
    const change = this.#change;
    const scene = change?.next ?? this.scene;
    if (!scene) return;
    this.#layoutCount += 1;
    const count = this.#layoutCount;
    const { layoutContext: context } = scene;
    context.setComponentSize(new LumoDiagramRectangle(0, 0, this.Width, this.Height));
    context.setEventData(eventData);
    change?.setAsideLeaving(true);
    const result = scene.nodes.size > 0 ? this.#callLayout(context) : null;
    if (!(result instanceof Promise)) {
      this.#show(scene);
      return;
    }
    // Until then people go on with what there is. Some of that was drawn anew for the layout.
    change?.setAsideLeaving(false);
    change?.setArrivingShown(false);
    if (change && this.scene) placeAll(this.scene.layoutContext);
    result.then(() => {
      if (count === this.#layoutCount) this.#attempt(() => this.#show(scene));
      else this.#followLateLayout(context);
    });
  }

  /** Where data always come faster than the layout answers, they are shown at the places that it gave to older ones. */
  #followLateLayout(context: LumoDiagramLayoutContext): void {
    this.#lateLayouts += 1;
    const next = this.#change?.next;
    if (!next || this.#lateLayouts === 1) return;
    next.layoutContext.copyFrom(context);
    this.#attempt(() => this.#show(next));
  }

  /** Without a layout, or after one that fails, things stand where they are. */
  #callLayout(context: LumoDiagramLayoutContext): unknown {
    const report = (error: unknown) => Logger.error('The layout of a diagram has failed: %o', error);
    try {
      arrangeContainers(context);
      const result = this.Options.layout?.(context) as PromiseLike<unknown> | undefined;
      return typeof result?.then === 'function' ? Promise.resolve(result).catch(report) : null;
    } catch (error) {
      report(error);
      return null;
    }
  }

  #show(scene: DiagramScene): void {
    const change = this.#change;
    this.#lateLayouts = 0;
    change?.setAsideLeaving(true);
    arrangeRest(scene.layoutContext);
    placeAll(scene.layoutContext);
    if (change) this.#takeOver(change);
    const matrix = this.getPanZoomCanvas()?.getContentPaneMatrix();
    this.view.show(this.GetViewBounds());
    this.#overview = OverviewPane.update(this, this.#overview);
    this.#showEmptyText();
    const animation = change && matrix ? this.#createAnimation(change, matrix) : null;
    if (!animation) {
      change?.removeLeaving();
      this.#endRender();
      return;
    }
    Playable.appendOnEnd(animation, () => this.#endRender());
    this.PlayAnimation(animation);
  }

  /** @param matrix what people saw until now */
  #createAnimation(change: SceneChange, matrix: Matrix): Playable | null {
    if (!this.MayAnimate() || !change.previous || change.former.size === 0) return null;
    change.setAsideLeaving(false);
    return animateChange(this, change, matrix, this.#overview);
  }

  #takeOver(change: SceneChange): void {
    this.#change = null;
    this.scene = change.next;
    this.EventManager?.interruptTip();
    change.setArrivingShown(true);
    change.handOverContent();
    this.#manager.followNodeAtWork(change.next);
    const objects = change.next.getObjects();
    for (const object of [...objects, ...change.leaving]) object.pause();
    this.#showSelection();
    showHighlight(change.next, this.Options);
    for (const object of objects) object.goOn();
    this.#keepKeyboardPlace(change.next, change.previous);
  }

  /** Whoever was in a container that has closed is at the container now. */
  #keepKeyboardPlace(scene: DiagramScene, previous: DiagramScene | null): void {
    const manager = this.#manager;
    const focus = manager.getFocus();
    const wasAtLink = focus instanceof LumoDiagramLink;
    let node = focus instanceof LumoDiagramNode ? focus : undefined;
    while (node && !scene.nodes.has(node.getId())) node = previous?.nodes.get(node.getGroupId());
    if (node) manager.setFocus(node);
    const [nodes, links] = [[...scene.nodes.values()], [...scene.links.values()]];
    const objects: SceneObject[] = wasAtLink ? [...links, ...nodes] : [...nodes, ...links];
    placeKeyboardFocus(manager, objects, scene.getRoots()[0]);
  }

  #endRender(): void {
    if (this.Animation && this.scene) showHighlight(this.scene, this.Options);
    this.#overview?.endUpdate();
    this.ResumeListening();
    const isOver = !this.AnimationStopped;
    this.Animation = null;
    this.AnimationStopped = false;
    if (!isOver) return;
    this.EventManager?.resumeTip();
    this.#tellOfDisclosure();
    this.RenderComplete();
  }

  #showEmptyText(): void {
    this.removeEmptyText();
    const { emptyText, translations, _statusMessageStyle: style } = this.Options;
    const text = emptyText || translations?.labelNoData;
    if (!text || !this.EventManager || !this.scene || this.scene.nodes.size > 0) return;
    const space = new Rectangle(0, 0, this.Width, this.Height);
    this.renderEmptyText(this, text, space, this.EventManager, style);
  }

  /** The box around all nodes and links. */
  GetViewBounds(): Rectangle {
    const { scene } = this;
    let bounds: Rectangle | null = null;
    const { layoutContext: context } = scene ?? {};
    for (let i = 0; context && i < context.getNodeCount(); i++) {
      bounds = uniteBoxes(bounds, context.getNodeByIndex(i)!.getExtent());
    }
    for (const link of scene?.links.values() ?? []) bounds = uniteBoxes(bounds, link.getExtent());
    return bounds ?? new Rectangle();
  }

  // Containers

  isContainer(record: DiagramNodeRecord): boolean {
    const { nodeData, data } = this.Options;
    if (this.#tree.getChildren(record)?.length) return true;
    if (!this.isDataProviderMode()) return data ? data.getChildCount(record) !== 0 : false;
    const children = (nodeData as Partial<TreeDataProvider> | null)?.getChildDataProvider?.(record.id);
    return children ? children.isEmpty() !== 'yes' : false;
  }

  _isNodeDisclosed(id: unknown): boolean {
    return this.#disclosure.isOpen(id);
  }

  /** Asks the host to open or close a container. */
  toggle(node: LumoDiagramNode): void {
    this.dispatchEvent(
      EventFactory.newEvent(node.isDisclosed() ? 'beforeCollapse' : 'beforeExpand', node.getId()),
    );
  }

  expand(id: unknown): void {
    this.#disclose(id, true);
  }

  collapse(id: unknown): void {
    this.#disclose(id, false);
  }

  #disclose(id: unknown, isOpen: boolean): void {
    if (!this.#disclosure.change(id, isOpen)) return;
    this.dispatchEvent(EventFactory.newEvent('notready'));
    this.render(this.Options, this.Width, this.Height);
  }

  /** Called when the records come from elsewhere, so that the containers are open that the page names. */
  clearDisclosedState(): void {
    this.#disclosure.clear();
  }

  #tellOfDisclosure(): void {
    for (const id of this.#disclosure.takeChanges()) {
      const isDisclosed = this.getNodeById(id)?.isDisclosed();
      if (isDisclosed !== this._isNodeDisclosed(id)) continue;
      this.dispatchEvent(EventFactory.newEvent(isDisclosed ? 'expand' : 'collapse', id));
    }
  }

  /** Called when the diagram leaves the page. The next render hears of the source again. */
  releaseSource(): void {
    this.#source.follow(null);
  }

  #followSource(type: 'add' | 'remove' | 'change', change: DiagramSourceChange): void {
    if (this.#isReading) {
      this.#changesMeanwhile.push([type, change]);
      return;
    }
    this.#tree.applyChange(type, change);
    this.#disclosure.closeMissing(this.#tree);
    this.dispatchEvent(EventFactory.newEvent('notready'));
    this.StopAnimation(true);
    this.#attempt(() => this.#draw(this.#tree, { type, ...change }));
  }

  // What happens without a render

  override select(selection: readonly unknown[]): void {
    this.Options.selection = [...selection];
    this.#showSelection();
  }

  /** What is marked stays so, also after it was hidden for a while. Else a node comes before a link of the same id. */
  #showSelection(): void {
    const { scene } = this;
    const handler = this.#selection;
    if (!scene || !handler) return;
    const areLinks = new ZqMap(handler.getSelectedIds().map((id) => [id, this.#areLinks.get(id)]));
    for (const object of handler.getSelection()) {
      areLinks.set(object.getId?.(), object instanceof LumoDiagramLink);
    }
    this.#areLinks = areLinks;
    const nodeIds = new ZqSet(Array.from(this.#tree.walk(), ({ id }) => id));
    const ids = this.Options.selection ?? [];
    const objects = ids.flatMap((id) => {
      const isLink = areLinks.get(id) ?? !nodeIds.has(id);
      return (isLink ? scene.links : scene.nodes).get(id) ?? [];
    });
    handler.processInitialSelections(ids, objects);
  }

  override highlight(categories: readonly string[]): void {
    this.Options.highlightedCategories = [...categories];
    // What comes and goes has a dimming of its own.
    if (this.scene && !this.Animation) showHighlight(this.scene, this.Options);
  }

  panZoom(state?: DiagramOptions['panZoomState']): void {
    this.Options.panZoomState = state;
    this.view.panZoom(state);
  }

  override processEvent(event: FiredEvent, source?: unknown): void {
    if (event.type === ComponentEventType.SELECTION) {
      this.Options.selection = (event as SelectionEvent).selection;
    } else if (event.type === ComponentEventType.CATEGORY_HIGHLIGHT) {
      this.highlight((event as CategoryHighlightEvent).categories as string[]);
    }
    super.processEvent(event, source);
  }

  override HandleZoomEvent(event: ZoomEvent): void {
    this.view.followZoom(event);
    this.#overview?.followView();
  }

  override HandlePanEvent(event: PanEvent): void {
    this.view.followPan(event);
    this.#overview?.followView();
  }

  /** Once a frame, since a wheel may turn faster than many nodes are drawn. */
  rerenderOnZoom(): void {
    if (this.#zoomFrame) return;
    this.#zoomFrame = requestAnimationFrame(() => {
      this.#zoomFrame = 0;
      for (const link of this.scene?.links.values() ?? []) link.rerenderOnZoom();
      if (!this.Options.nodeContent?.zoomRenderer) return;
      for (const node of this.scene?.nodes.values() ?? []) node.rerenderOnZoom();
    });
  }

  // What others ask

  getAutomation(): LumoDiagramAutomation {
    this.#automation ??= new LumoDiagramAutomation(this);
    return this.#automation;
  }

  getNodeById(id: unknown): LumoDiagramNode | undefined {
    return this.scene?.nodes.get(id);
  }

  getLinkById(id: unknown): LumoDiagramLink | undefined {
    return this.scene?.links.get(id);
  }

  getLinksOf(node: LumoDiagramNode): LumoDiagramLink[] {
    const links = [...(this.scene?.links.values() ?? [])];
    return links.filter((link) => link.getStartNode() === node || link.getEndNode() === node);
  }

  isAtControlsOf(node: LumoDiagramNode): boolean {
    return this.#manager.isAtControlsOf(node);
  }

  areNodesDraggable(): boolean {
    return this.#manager.IsDragSupported('nodes');
  }

  /** A selected node is dragged with all others that are. */
  getDragged(node: LumoDiagramNode): LumoDiagramNode[] {
    if (!node.isSelected()) return [node];
    return [...(this.scene?.nodes.values() ?? [])].filter((other) => other.isSelected());
  }

  getDragFeedback(node: LumoDiagramNode): readonly Displayable[] | null {
    if (this.#manager.LinkCreationStarted) return null;
    return node.isSelected() ? ((this.#selection?.getSelection() ?? []) as SceneObject[]) : [node];
  }

  showLinkCreationFeedback(port: Element): void {
    this.HideLinkCreationFeedback();
    this.#linkFeedback = new LinkFeedback(this, port);
  }

  HideLinkCreationFeedback(): void {
    this.#linkFeedback?.hide();
    this.#linkFeedback = null;
  }

  override _release(): void {
    this.#renderCount += 1;
    this.#layoutCount += 1;
    this.#change = null;
    cancelAnimationFrame(this.#zoomFrame);
    this.releaseSource();
    this.HideLinkCreationFeedback();
    super._release();
  }
}
