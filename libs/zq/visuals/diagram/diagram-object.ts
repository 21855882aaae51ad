import { getActionableElementsInNode } from 'zqs/zqkeyboardfocus-utils';
import { Logger } from 'zqs/zqlogger';
import { ItemContent } from 'zqs/zqlumo-itemcontent';
import {
  Agent,
  Container,
  Displayable,
  KeyboardFocusEffect,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  type Rectangle,
  SelectionEffectUtils,
  type Shape,
  Stroke,
  type TipContent,
} from 'zqs/zqlumo-toolkit';
import type { Diagram } from './diagram';
import type {
  DiagramContentContext,
  DiagramContentOptions,
  DiagramDataContext,
  DiagramObjectRecord,
  DiagramObjectState,
  ShortDescContext,
} from './diagram-options';
import type { DiagramLabel } from './nodes/diagram-label';
import { isSameRecord } from './same-record';

type StateName = keyof DiagramObjectState;

const RENDERERS = {
  selected: 'selectionRenderer',
  hovered: 'hoverRenderer',
  focused: 'focusRenderer',
} as const;

const PLAIN_STATE: DiagramObjectState = { selected: false, hovered: false, focused: false };

/** The ring around what has the keyboard, as thick at every zoom. */
export class DiagramFocusRing extends KeyboardFocusEffect {
  override CreateStroke(): Stroke {
    return new Stroke(Agent.getFocusColor(), 1, KeyboardFocusEffect.FOCUS_STROKE_WIDTH, true);
  }
}

/** What nodes and links have in common: a record, a label, an own drawing or the application's, and their states. */
export abstract class DiagramObject<R extends S, S extends DiagramObjectRecord>
  extends Container
  implements LogicalObject
{
  label: DiagramLabel | null = null;
  /** Holds the application's drawing, where that takes the place of the diagram's own. */
  readonly content: ItemContent<DiagramContentContext> | null;
  /** What the user does with it. */
  #state = PLAIN_STATE;
  /** What the drawing says of that. */
  #shownState = PLAIN_STATE;
  /** Whether the drawing follows the states at once. While the diagram changes, they wait. */
  #isLive = false;
  #dropEffect: Shape | null = null;

  /**
   * @param source what the application says of it, of which the data are made
   * @param kind the option that says who draws such objects
   */
  constructor(
    protected readonly diagram: Diagram,
    protected data: R,
    protected source: S,
    private readonly kind: 'nodeContent' | 'linkContent',
  ) {
    super(diagram.getCtx(), 'g', data.id);
    const hasRenderer = Boolean(this.getContentOptions()?.renderer);
    this.content = hasRenderer ? new ItemContent(this.context) : null;
    if (this.content) this.addChild(this.content);
    if (this.isSelectable()) this.setCursor(SelectionEffectUtils.getSelectingCursor());
  }

  /** What there is to say of its data. */
  protected abstract describe(): DiagramDataContext;

  abstract draw(): void;

  /** Takes away what the diagram itself has drawn. */
  protected abstract clearDrawing(): void;

  /** Draws a state in the diagram's own way. */
  protected abstract showDefault(name: StateName, isOn: boolean): void;

  /** What shows whether something can be dropped on it. */
  protected abstract makeDropEffect(styleClass: string): Shape;

  abstract getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoKeyboardNavigable | null;

  /** The words that tell screen readers of more than the description. */
  protected abstract getStateTexts(): string[];

  getData(): R {
    return this.data;
  }

  /** What the application says of it. */
  getSource(): S {
    return this.source;
  }

  /** Whether there is nothing new in a record. */
  isDrawnFrom(source: S): boolean {
    return isSameRecord(source, this.source);
  }

  /** Shows other data of the same row. The application's drawing follows them, with all that people do in there. */
  update(data: R, source: S): void {
    this.data = data;
    this.source = source;
    this.clearDrawing();
    this.draw();
  }

  /** Takes away parts that are drawn anew. A hand that is on one of them still means this object. */
  protected removeParts(parts: Iterable<Displayable | null | undefined>): void {
    for (const part of parts) {
      if (!part) continue;
      this.diagram.getEventManager()?.associate(part, this);
      part.removeFromParent();
      part.destroy();
    }
  }

  /** Has the diagram's own marks of states drawn once more. */
  protected forgetMarks(): void {
    const shown = { ...this.#shownState };
    for (const name of Object.keys(RENDERERS) as StateName[]) {
      if (!this._getCustomRenderer(RENDERERS[name])) shown[name] = false;
    }
    this.#shownState = shown;
  }

  getDisplayable(): this {
    return this;
  }

  getDisplayables(): readonly Displayable[] {
    return [this];
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  getLabelBounds(): Rectangle | null {
    return this.label?.getBounds() ?? null;
  }

  // States

  getState(): DiagramObjectState {
    return this.#state;
  }

  isSelectable(): boolean {
    return this.diagram.isSelectionSupported() && this.data.selectable !== 'off';
  }

  isSelected(): boolean {
    return this.#state.selected;
  }

  setSelected(selected: boolean): void {
    this.setState({ selected });
  }

  showHoverEffect(): void {
    this.setState({ hovered: true });
  }

  hideHoverEffect(): void {
    this.setState({ hovered: false });
  }

  showKeyboardFocusEffect(): void {
    this.setState({ focused: true });
  }

  hideKeyboardFocusEffect(): void {
    this.setState({ focused: false });
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#state.focused;
  }

  protected setState(change: Partial<DiagramObjectState>): void {
    this.#state = { ...this.#state, ...change };
    if (this.#isLive) this.#showState();
  }

  /** Lets states wait until the diagram has changed. */
  pause(): void {
    this.#isLive = false;
  }

  /** Shows those that hold now, and from then on each. */
  goOn(): void {
    this.#isLive = true;
    this.#showState();
    this.UpdateAriaLabel();
  }

  #showState(): void {
    for (const name of Object.keys(RENDERERS) as StateName[]) {
      const isOn = this.#state[name];
      if (isOn === this.#shownState[name]) continue;
      const previous = this.getFullState(this.#shownState);
      this.#shownState = { ...this.#shownState, [name]: isOn };
      if (this._getCustomRenderer(RENDERERS[name])) this.showContent(RENDERERS[name], previous);
      else this.showDefault(name, isOn);
      if (name === 'selected') this.UpdateAriaLabel();
    }
  }

  /** What renderers are told. */
  protected getFullState(state: DiagramObjectState): DiagramObjectState {
    return state;
  }

  // The application's drawing

  protected getContentOptions(): DiagramContentOptions | null | undefined {
    return this.diagram.getOptions()[this.kind];
  }

  /** Functions for states count only beside the one that draws the object. */
  _getCustomRenderer(type: keyof DiagramContentOptions): DiagramContentOptions['renderer'] {
    const options = this.getContentOptions();
    return (options?.renderer && options[type]) ?? null;
  }

  /** Goes on with the application's drawing of the same row, and with what people do in there. */
  takeContentOf(previous: DiagramObject<R, S>): void {
    if (!this.content || !previous.content) return;
    this.content.takeOver(previous.content);
    this.showContent('renderer');
  }

  /** Has the application draw. */
  protected showContent(type: keyof DiagramContentOptions, previousState?: DiagramObjectState): void {
    const renderer = this._getCustomRenderer(type);
    if (!renderer || !this.content) return;
    const state = this.getFullState(this.#shownState);
    const context = this.makeContentContext(state, previousState ?? state);
    const fixed = this.context.fixRendererContext?.(context) ?? context;
    try {
      this.content.show(renderer, fixed as DiagramContentContext);
    } catch (error) {
      // One that can't be drawn must not take all others along.
      Logger.error('%o could not be drawn in a diagram: %o', this.getId(), error);
    }
  }

  protected makeContentContext(
    state: DiagramObjectState,
    previousState: DiagramObjectState,
  ): DiagramContentContext {
    return {
      ...this.getDataContext(),
      parentElement: this.content?.getContainerElem() ?? this.getElem(),
      rootElement: this.getElem(),
      state,
      previousState,
      prevState: previousState,
    };
  }

  // Dropping

  ClearDropEffect(): void {
    this.#dropEffect?.removeFromParent();
    this.#dropEffect?.destroy();
    this.#dropEffect = null;
  }

  _createDropEffect(styleClass: string): void {
    this.ClearDropEffect();
    this.#dropEffect = this.makeDropEffect(styleClass);
    this.#dropEffect.setMouseEnabled(false);
    this.addChild(this.#dropEffect);
  }

  // What there is to say

  /** What functions of the application are told of it. */
  getDataContext(): DiagramDataContext {
    const context = { ...this.describe(), component: this.diagram.getOptions()._widgetConstructor };
    return (this.context.fixRendererContext?.(context) as DiagramDataContext | undefined) ?? context;
  }

  getShortDescContext(): ShortDescContext {
    const { id, label, data, itemData } = this.describe();
    return { id, label, data, itemData };
  }

  getShortDesc(): DiagramObjectRecord['shortDesc'] {
    return this.data.shortDesc;
  }

  getDatatip(): TipContent | true | null {
    const renderer = this.diagram.getOptions().tooltip?.renderer;
    if (renderer) {
      return this.context.getTooltipManager().getCustomTooltip(renderer, this.getDataContext()) ?? null;
    }
    return Displayable.resolveShortDesc(this.getShortDesc(), () => this.getShortDescContext()) ?? null;
  }

  getAriaLabel(): string {
    const { translations = {} } = this.diagram.getOptions();
    const { stateSelected, stateUnselected, accessibleContainsControls } = translations;
    const states = this.isSelectable() ? [this.isSelected() ? stateSelected : stateUnselected] : [];
    states.push(...this.getStateTexts());
    if (this.hasControls()) states.push(accessibleContainsControls);
    const description = this.getShortDesc() || this.data.label;
    return Displayable.generateAriaLabel(description, states, () => this.getShortDescContext());
  }

  UpdateAriaLabel(): void {
    // Inside of a picture, screen readers find nothing.
    this.setAriaRole(this.isGroup() ? 'group' : 'img');
    if (!Agent.deferAriaCreation()) this.setAriaProperty('label', this.getAriaLabel());
  }

  protected isGroup(): boolean {
    return this.hasControls();
  }

  protected hasControls(): boolean {
    return this.findControls().length > 0;
  }

  protected findControls(): Element[] {
    return this.content ? getActionableElementsInNode(this.content.getElem()) : [];
  }

  /** The id of the container that it is drawn in. Null at the top level. */
  abstract getGroupId(): unknown;
}
