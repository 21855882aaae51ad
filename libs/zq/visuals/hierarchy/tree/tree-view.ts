import { KeyUtils } from 'zqs/zqcore-base';
import { ItemComponent, isItemHidden, placeKeyboardFocus } from 'zqs/zqlumo-items';
import {
  Agent,
  type ComponentCallback,
  ComponentEventType,
  Container,
  type Context,
  CSSStyle,
  EventFactory,
  type FiredEvent,
  type IconStyle,
  Rect,
  Rectangle,
  type Shape,
  SvgShapeUtils,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import { LumoBreadcrumbs } from './breadcrumbs';
import { NodeOutlines, type NodeState } from './node-outlines';
import { LumoTreeAnimationHandler } from './tree-animation';
import { LumoTreeAutomation } from './tree-automation';
import type { LumoTreeEventManager } from './tree-events';
import { LumoTreeKeyboardHandler } from './tree-keyboard';
import { LumoTreeLegendRenderer } from './tree-legend';
import { LumoTreeNode } from './tree-node';
import { getNodeId, type TreeNodeOptions, type TreeViewOptions } from './tree-options';
import { findPath, findPlace, findWay, type NodeWay, WHOLE_TREE } from './tree-place';
import { getAllNodes } from './tree-walks';

/** The nodes that stand beside one, and beside those above it. */
function findOthersAround<N extends LumoTreeNode>(node: N | null): N[] {
  const parent = node?.GetParent();
  if (!parent) return [];
  return [...parent.getChildNodes().filter((child) => child !== node), ...findOthersAround(parent)];
}

/**
 * A tree of which people see a part, go into its nodes and out again. Each render makes all nodes anew. Kinds of trees
 * say how nodes are placed and drawn.
 */
export abstract class LumoTreeView<
  N extends LumoTreeNode = LumoTreeNode,
  O extends TreeViewOptions = TreeViewOptions,
> extends ItemComponent<O> {
  declare EventManager: LumoTreeEventManager | null;
  /** The node that all is drawn in. Of several on the top level, none is. */
  #root: N | null = null;
  /** All that are drawn now. */
  #nodes: readonly N[] = [];
  #place = WHOLE_TREE;
  /** The last that there were. */
  #records: O['nodes'] | null = null;
  /** What filled the view before the last drawing. */
  #previousId: unknown;
  #breadcrumbs: LumoBreadcrumbs | null = null;
  /** Whether the crumb is gone that had the keyboard. */
  #hasLostKeyboard = false;
  #outlines: NodeOutlines | null = null;
  /** What nodes are drawn in, now and in the last drawing. */
  protected Stage: Container | null = null;
  protected PreviousStage: Container | null = null;
  #dropSite: Shape | null = null;
  /** By their classes. Each look at the theme would have the page laid out. */
  readonly #icons = new Map<string, IconStyle>();
  readonly #automation = new LumoTreeAutomation(this);

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.setId(SvgShapeUtils.getUniqueId('tree'));
    const manager = this.CreateEventManager();
    manager.addListeners(this);
    manager.setKeyboardHandler(new LumoTreeKeyboardHandler(manager));
    this.EventManager = manager;
  }

  /** @param index of the record among its siblings */
  protected abstract CreateNode(record: TreeNodeOptions, index: number): N;

  protected abstract CreateEventManager(): LumoTreeEventManager;

  /** Gives each node its place. */
  protected abstract LayoutNodes(root: N, space: Rectangle): void;

  override getAutomation(): LumoTreeAutomation {
    return this.#automation;
  }

  override render(options?: Partial<O> | null, width = this.Width, height = this.Height): void {
    this.StopAnimation(true);
    this.getCache().clearCache();
    this.SetOptions(options);
    this.Width = width;
    this.Height = height;
    this.Redraw(`${width}x${height}`, (container) => this.#draw(container), this.OnAnimationEnd);
  }

  OnAnimationEnd(): void {
    this.RemoveOldDrawing();
    this.#placeFocus();
    const { highlightedCategories } = this.Options;
    if (highlightedCategories?.length) this.highlight(highlightedCategories);
    this.ReportRenderEnd();
  }

  /** The whole of what people can see now, with what another node may cover. */
  getRootNode(): N | null {
    return this.#root;
  }

  /** The node that fills the view. */
  protected GetShownRoot(): N | null {
    return this.#root;
  }

  override getObjects(): readonly N[] {
    return this.#nodes;
  }

  override GetAnimatedItems(): readonly N[] {
    const root = this.GetShownRoot();
    return root ? [root] : [];
  }

  override GetAnimationDuration(): number {
    return CSSStyle.getTimeMilliseconds(this.Options.animationDuration);
  }

  /** How long an animation takes. */
  getSeconds(): number {
    return this.GetAnimationDuration() / 1000;
  }

  override GetHoverDelay(): number {
    return CSSStyle.getTimeMilliseconds(this.Options.hoverBehaviorDelay);
  }

  findWay(id: unknown): NodeWay | null {
    return findWay(this.#records, id);
  }

  hasDataProvider(): boolean {
    return Boolean(this.Options.data);
  }

  /** Of a button, by what that does. */
  getIcon(name: string): IconStyle {
    const classNames = this.Options._resources?.[name];
    if (!classNames) return {};
    const icon = this.#icons.get(classNames) ?? ToolkitUtils.getIconStyle(this.context, classNames);
    // The theme may still come.
    if (icon.shapeUrl) this.#icons.set(classNames, icon);
    return icon;
  }

  /** Draws the lines by which a node shows a state. */
  drawOutline(node: LumoTreeNode, state: NodeState): Container | null {
    return this.#outlines?.show(node, state) ?? null;
  }

  __getDefaultNavigable<T extends LumoTreeNode>(nodes: readonly T[]): T | null {
    return new LumoTreeKeyboardHandler(this.EventManager as LumoTreeEventManager).getDefaultNavigable(nodes);
  }

  // Going into nodes and out again

  /** Asks the host to show a node alone. @returns whether there is anything to ask for */
  __drill(id: unknown): boolean {
    if (KeyUtils.equals(id, this.#root?.getId())) return false;
    const data = id === null ? null : (findPath(this.Options.nodes, id)?.at(-1) ?? null);
    this.context.getTooltipManager().hideTooltip();
    this.dispatchEvent(EventFactory.newTreeDrillEvent(id, data, null));
    return true;
  }

  /** Asks the host to show what is above the root. */
  __drillUp(): boolean {
    const [parent] = this.#place.ancestors;
    return parent !== undefined && this.__drill(parent.id);
  }

  #goBack({ id }: FiredEvent & { id?: unknown }): void {
    this.__drill(id);
  }

  // Dropping

  __showDropSiteFeedback(node: LumoTreeNode | null): void {
    this.#dropSite?.removeFromParent();
    this.#dropSite?.destroy();
    this.#dropSite = node?.getDisplayable() ? node.CreateOutline(0) : null;
    if (!this.#dropSite) return;
    const { _dropSiteFillColor, _dropSiteOpacity, _dropSiteBorderColor } = this.Options.styleDefaults;
    this.#dropSite.setSolidFill(_dropSiteFillColor, _dropSiteOpacity);
    this.#dropSite.setSolidStroke(_dropSiteBorderColor);
    this.#dropSite.setMouseEnabled(false);
    this.Stage?.addChild(this.#dropSite);
  }

  // Drawing

  #draw(container: Container): void {
    this.__showDropSiteFeedback(null);
    this.#previousId = this.GetShownRoot()?.getId();
    this.#root = this.MakeTree();
    const root = this.GetShownRoot();
    const space = new Rectangle(0, 0, this.Width, this.Height);
    this.#layoutBreadcrumbs(space);
    const background = new Rect(this.context, space.x, space.y, space.w, space.h);
    background.setInvisibleFill();
    container.addChild(background);
    container.addChild(LumoTreeLegendRenderer.render(this.context, this.Options, space));
    this.PreviousStage = this.Stage;
    this.Stage = this.CreateStage(space);
    container.addChild(this.Stage);
    if (root && space.w > 0 && space.h > 0) {
      this.LayoutNodes(root, space);
      root.render(this.Stage);
    }
    this.#nodes = getAllNodes(root).filter((node) => node.getDisplayable() && !node.isArtificialRoot());
    if (this.#nodes.length === 0) this.#renderEmptyText(container, space);
    this.#outlines = new NodeOutlines(this.context, this.Options);
    this.Stage.addChild(this.#outlines);
    this.#updateAriaNavigation();
  }

  /** What nodes are drawn in, in whose coordinates they have their places. */
  protected CreateStage(_space: Rectangle): Container {
    return new Container(this.context);
  }

  #renderEmptyText(container: Container, space: Rectangle): void {
    const { emptyText, translations, _statusMessageStyle: style } = this.Options;
    const message = emptyText || translations?.labelNoData || '';
    if (this.EventManager) this.renderEmptyText(container, message, space, this.EventManager, style);
  }

  /** Says where people are, above the nodes. The row stays while they are there, whatever is drawn anew. */
  #layoutBreadcrumbs(space: Rectangle): void {
    const hadKeyboard = this.#breadcrumbs?.hasKeyboard() ?? false;
    if (this.#root && this.#place.ancestors.length > 0) this.#renderBreadcrumbs(space);
    else this.#removeBreadcrumbs();
    this.#hasLostKeyboard = hadKeyboard && !this.#breadcrumbs?.hasKeyboard();
  }

  #renderBreadcrumbs(space: Rectangle): void {
    if (!this.#breadcrumbs) {
      this.#breadcrumbs = new LumoBreadcrumbs(this.context, this.#goBack, this);
      // First, as people read it.
      this.addChildAt(this.#breadcrumbs, 0);
      this.EventManager?.addComponentKeyboardHandlerAt(this.#breadcrumbs.getEventManager(), 0);
    }
    const { id, record, ancestors } = this.#place;
    const { _drillTextStyle: labelStyle, _currentTextStyle: disabledLabelStyle } = this.Options.styleDefaults;
    const crumbs = [...ancestors.toReversed(), { id, label: record?.label ?? '' }];
    const height = this.#breadcrumbs.render(crumbs, space.w, { labelStyle, disabledLabelStyle });
    space.y += height;
    space.h -= height;
  }

  #removeBreadcrumbs(): void {
    this.EventManager?.removeComponentKeyboardHandler(this.#breadcrumbs?.getEventManager());
    this.#breadcrumbs?.removeFromParent();
    this.#breadcrumbs?.destroy();
    this.#breadcrumbs = null;
  }

  // The tree

  protected MakeTree(): N | null {
    const { nodes, displayLevels, rootNode, translations } = this.Options;
    // Pages empty their data before they read them anew. Then people are still where they were.
    if (!nodes?.length) return null;
    this.#records = nodes;
    const before = this.#place;
    this.#place = findPlace(nodes, rootNode ?? null, before, translations?.labelAll ?? '');
    const isGone = before.id !== null && KeyUtils.equals(rootNode, before.id);
    if (isGone && !KeyUtils.equals(this.#place.id, before.id)) this.ChangeOption('rootNode', this.#place.id);
    if (displayLevels <= 0) return null;
    const { record } = this.#place;
    const children = this.#makeNodes(record ? [record] : nodes, displayLevels);
    if (children.length === 1) return children[0];
    const value = children.reduce((sum, child) => sum + child.getSize(), 0);
    const root = this.CreateNode({ id: this.getId(), value, bArtificialRoot: true }, 0);
    root.setChildNodes(children);
    return root;
  }

  #makeNodes(records: readonly TreeNodeOptions[] | null | undefined, levels: number): N[] {
    if (levels <= 0) return [];
    return (records ?? []).flatMap((record, index) => {
      if (isItemHidden(record, getNodeId(record), this.Options)) return [];
      const node = this.CreateNode(record, index);
      if (node.isDisclosed()) node.setChildNodes(this.#makeNodes(record.nodes, levels - 1));
      return [node];
    });
  }

  /** The categories that all nodes have because of what is above the root. */
  getCategoriesAbove(): readonly string[] {
    return this.#place.categories;
  }

  /** Takes over an option that has changed here, and lets the host write it back. */
  protected ChangeOption<K extends keyof O & string>(name: K, value: O[K]): void {
    this.Options[name] = value;
    this.dispatchEvent(EventFactory.newOptionChangeEvent(name, value));
  }

  /** Has the host draw all anew, which so waits until that is done. */
  protected RequestRender(): void {
    this.dispatchEvent(EventFactory.newEvent(ComponentEventType.RENDER));
  }

  // Animations

  protected override CreateAnimationHandler(deleteContainer: Container): LumoTreeAnimationHandler {
    return new LumoTreeAnimationHandler(this.context, deleteContainer, this.getSeconds(), this.IsElsewhere());
  }

  /** What people see before and after goes from place to place. All around it comes or goes. */
  protected override AnimateItems(handler: LumoTreeAnimationHandler, [before]: readonly N[]): void {
    const root = this.GetShownRoot();
    const [inner, outer] = [
      LumoTreeNode.getNodeById(before, root?.getId()),
      LumoTreeNode.getNodeById(root, before?.getId()),
    ];
    handler.constructAnimation([inner ?? before], [inner ? root : (outer ?? root)]);
    const container = handler.getDeleteContainer();
    for (const node of findOthersAround(inner)) node.animateDelete(handler, container);
    if (!inner) for (const node of findOthersAround(outer)) node.animateInsert(handler);
  }

  // The keyboard and screen readers

  /** Where the keyboard starts. */
  protected GetInitialFocusedItem(): LumoTreeNode | null {
    return this.__getDefaultNavigable(this.#nodes.filter((node) => !node.hasChildren()));
  }

  /** Whether another node fills the view than before. */
  protected override IsElsewhere(): boolean {
    return !KeyUtils.equals(this.#previousId, this.GetShownRoot()?.getId());
  }

  /** Whoever comes out of a node is at that, and goes on from there. */
  #placeFocus(): void {
    const manager = this.EventManager;
    if (!manager) return;
    const find = (id: unknown) => this.#nodes.find((node) => KeyUtils.equals(node.getId(), id));
    const next = (this.IsElsewhere() && find(this.#previousId)) || find(manager.getFocus()?.getId?.());
    const pointed = this.IsElsewhere() ? null : manager.getPointed();
    manager.point(pointed && find(pointed.getId()));
    if (next) manager.setFocus(next);
    placeKeyboardFocus(manager, this.#nodes, next ?? this.GetInitialFocusedItem() ?? undefined);
    if (!this.#hasLostKeyboard) return;
    manager.setCurrentKeyboardHandler(manager);
    manager.ShowFocus();
  }

  /** With a finger people go through the nodes in their order. */
  #updateAriaNavigation(): void {
    if (!Agent.isTouchDevice() && !Agent.isEnvironmentTest()) return;
    for (const [i, node] of this.#nodes.slice(1).entries()) {
      const element = node.getTargetElem();
      if (!element) continue;
      element.id ||= SvgShapeUtils.getUniqueId('node');
      this.#nodes[i].getDisplayable()?.setAriaProperty('flowto', element.id);
    }
  }
}
