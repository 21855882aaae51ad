/*
 * Draws one row's label in the row axis: a ground, a button if the row has an expanded state, and
 * either a text or what the application's renderer supplies. `render` can run again and again on
 * the same object; it reuses the ground, and swaps text and renderer content when the option
 * changes. The layout object is asked of the row node on each use and not kept here, so the label
 * follows when the node is given another one. The button and the label itself are both associated
 * with this object, which also answers for keyboard focus, tooltip and spoken text.
 */
import type { PlainRecord } from 'zqs/zqcore-base';
import { ItemContent } from 'zqs/zqlumo-itemcontent';
import { TimeComponent } from 'zqs/zqlumo-timecomponent';
import {
  Agent,
  AriaUtils,
  Container,
  Displayable,
  IconButton,
  type IconStyle,
  type LogicalObject,
  type LumoKeyboardEvent,
  type LumoMouseEvent,
  OutputText,
  Rect,
  type Rectangle,
  TextUtils,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import type { Gantt } from '../gantt';
import type { GanttRowLabelContext } from '../gantt-options';
import type { Navigable } from '../interaction/keyboard-handler';
import type { RowObj } from '../layout/layout-records';
import { applyOwnStyle } from '../style-classes';
import { LumoGanttStyleUtils } from '../style-sizes';
import type { LumoGanttRowAxis } from './row-axis';
import type { LumoGanttRowNode } from './row-node';

/** The label of a row beside the chart, with a button that shows and hides the rows below it. */
export class LumoGanttRowLabelContent extends Container implements LogicalObject {
  readonly nodeType = 'rowLabel';
  readonly #background: Rect;
  /**
   * After a render at most one of `#text` and `#content` is set, as each way of drawing destroys
   * what the other left.
   */
  #text: OutputText | null = null;
  #content: ItemContent<GanttRowLabelContext> | null = null;
  /**
   * Null for a leaf, whose `expanded` is undefined.
   */
  #button: IconButton | null = null;
  /** What the button shows. */
  #buttonState?: boolean;
  #isFocused = false;

  constructor(
    private readonly gantt: Gantt,
    private readonly row: LumoGanttRowNode,
  ) {
    super(gantt.getCtx());
    this.#background = new Rect(gantt.getCtx(), 0, 0, 0, 0);
    this.#background.setClassName(gantt.GetStyleClass('rowLabelBackground'));
    this.#background.setPixelHinting(true);
    this.addChild(this.#background);
    gantt.getEventManager().associate(this, this);
  }

  getBackground(): Rect {
    return this.#background;
  }

  getRow(): LumoGanttRowNode {
    return this.row;
  }

  getRowLayoutObject(): RowObj {
    return this.row.getLayoutObject();
  }

  /** Never that of a task. */
  override getId(): unknown {
    // A new object on each call, so two ids of the same label are not equal by `===`; compare
    // their `row`.
    return { row: this.getRowLayoutObject().id };
  }

  render(axis: LumoGanttRowAxis): void {
    const { y, height } = this.getRowLayoutObject();
    const width = axis.getWidth();
    if (!Agent.deferAriaCreation()) this.setAriaProperty('label', this.getAriaLabel());
    this.setTranslate(0, y);
    // The ground has to get its width before the button is placed, since `#renderButton` reads it
    // back where text runs from right to left.
    this.#background.setWidth(width).setHeight(height);
    if (!axis.content.contains(this)) axis.content.addChild(this);
    const indent = axis.getContentStart(this.getRowLayoutObject());
    // What is left between the indent and the padding at the far end: a width of 200, an indent of
    // 40 and a padding of 8 leave 152.
    const room = width - indent - axis.getPadding();
    this.#renderButton(indent);
    const renderer = this.gantt.getOptions().rowAxis.label?.renderer;
    if (renderer) {
      this.#removeText();
      if (!this.#content) {
        this.#content = new ItemContent(this.context);
        this.addChild(this.#content);
      }
      // `x` is the left edge of the content. Reversed, with the numbers above, it runs from 8 to
      // 160, which leaves the indent of 40 free on the right.
      this.#content.setTranslate(this.#isReversed() ? axis.getPadding() : indent, 0);
      this.#content.show(renderer, this.getRendererContext(room, height, this.#content.getContainerElem()));
    } else {
      this.#content?.removeFromParent();
      this.#content?.destroy();
      this.#content = null;
      this.#renderText(axis, indent, room);
    }
  }

  /**
   * Without `rowData` and `taskData` there are no items of the application to hand out, so
   * `itemData` is null and not an empty list. A collapsed row has `expanded` false and is no leaf;
   * only undefined makes one. If the context has a `fixRendererContext` that returns something,
   * that replaces the object built here.
   */
  getRendererContext(maxWidth: number, maxHeight: number, parentElement: Element): GanttRowLabelContext {
    const { data, depth, expanded, parent } = this.getRowLayoutObject();
    const { _widgetConstructor: component, rowData, taskData } = this.gantt.getOptions();
    const context: GanttRowLabelContext = {
      component,
      parentElement,
      rowData: TimeComponent.sanitizeData(data as PlainRecord, 'row'),
      itemData: rowData || taskData ? (data.tasks ?? []).map(({ _itemData }) => _itemData) : null,
      maxWidth,
      maxHeight,
      data: rowData ? data._itemData : null,
      depth,
      leaf: expanded === undefined,
      parentKey: parent?.id ?? null,
    };
    return (this.context.fixRendererContext?.(context) as GanttRowLabelContext | undefined) ?? context;
  }

  /** A click on it leaves the selection alone. */
  isUnrelatedToSelection(): boolean {
    return true;
  }

  /** Shows or hides the rows below this one, from where the keyboard goes on. */
  toggle(): void {
    this.gantt.getEventManager().setFocusObj(this);
    this.gantt.toggleRow(this.getRowLayoutObject());
  }

  /**
   * Joins level, description and state. With "Level" as the translation, depth 2 and the label
   * "Design", the first part is "Level 2, Design"; the level is left out if rows have no
   * hierarchy, and the state for a leaf. A short description takes the place of the label.
   */
  getAriaLabel(): string {
    const { data, depth, expanded } = this.getRowLayoutObject();
    const { translations = {} } = this.gantt.getOptions();
    const states =
      expanded === undefined ? [] : [translations[expanded ? 'stateExpanded' : 'stateCollapsed']];
    const shortDesc = typeof data.shortDesc === 'function' ? data.shortDesc() : data.shortDesc;
    const description = shortDesc || data.label || '';
    const level = this.gantt.isRowsHierarchical() ? `${translations.labelLevel} ${depth}, ` : '';
    return AriaUtils.toSpokenText(Displayable.generateAriaLabel(level + description, states));
  }

  /** The whole label, where it had to be cut. */
  getTooltip(): string | null {
    // A short description wins even if the label fits. With a renderer there is no `#text`, so
    // without a description the result is null.
    const { shortDesc } = this.getRowLayoutObject().data;
    const own = typeof shortDesc === 'function' ? shortDesc() : shortDesc;
    return own || (this.#text?.isTruncated() ? this.#text.getUntruncatedTextString() : null);
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): Navigable {
    // Only keyboard events have a `keyCode`; a mouse event makes this label itself the target.
    return 'keyCode' in event ? this.gantt.getNavigation().getNextOfLabel(this, event) : this;
  }

  getKeyboardBoundingBox(): Rectangle {
    return this.#background.getDimensions(this.context.getStage());
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  showKeyboardFocusEffect(): void {
    this.#isFocused = true;
    this.#background.addClassName(this.gantt.GetStyleClass('focusHighlight'));
  }

  hideKeyboardFocusEffect(): void {
    this.#isFocused = false;
    this.#background.removeClassName(this.gantt.GetStyleClass('focusHighlight'));
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#isFocused;
  }

  #isReversed(): boolean {
    return Agent.isRightToLeft(this.context);
  }

  #renderText(axis: LumoGanttRowAxis, indent: number, room: number): void {
    const { data, height } = this.getRowLayoutObject();
    const label = String(data.label ?? '');
    if (!this.#text) {
      this.#text = new OutputText(this.context);
      this.#text.setClassName(this.gantt.GetStyleClass('rowLabel'));
      this.#text.setMouseEnabled(false);
      this.#text.alignMiddle();
    }
    const text = this.#text;
    applyOwnStyle(text, data.labelStyle);
    const style = axis._getCSSStyle(data.labelStyle);
    // Compared by identity, so the style is set again unless the axis hands out the same object as
    // last time.
    if (text.getCSSStyle() !== style) text.setCSSStyle(style);
    text.setTextString(label);
    if (this.#isReversed()) text.alignRight();
    else text.alignLeft();
    // Reversed, `x` is the right edge of the text: a width of 200 and an indent of 40 put it at
    // 160.
    text.setX(this.#isReversed() ? axis.getWidth() - indent : indent);
    text.setY(height / 2);
    // The height is unlimited, so only `room` can cut the text. An empty label just takes the text
    // off; the object stays for the next render.
    if (label) TextUtils.fitText(text, room, Number.POSITIVE_INFINITY, this);
    else text.removeFromParent();
  }

  #removeText(): void {
    this.#text?.removeFromParent();
    this.#text?.destroy();
    this.#text = null;
  }

  #renderButton(indent: number): void {
    const { expanded, height } = this.getRowLayoutObject();
    const size = LumoGanttStyleUtils.getRowLabelButtonSize();
    // A button keeps its icon, so a change of `expanded` needs a new one. A leaf comes in here
    // each time, as it has no button, and gets null again.
    if (expanded !== this.#buttonState || !this.#button) {
      this.#button?.removeFromParent();
      this.#button?.destroy();
      this.#button = expanded === undefined ? null : this._createExpandCollapseButton(expanded, size);
      this.#buttonState = expanded;
    }
    // The button ends one gap before the content: with an indent of 40, a size of 16 and a gap of
    // 8 it starts at 16. Reversed in a width of 200, it starts at 200 - 16 - 16 = 168, which is 8
    // to the right of the text's edge at 160.
    const start = indent - size - LumoGanttStyleUtils.getRowLabelButtonContentGapSize();
    const x = this.#isReversed() ? this.#background.getWidth() - start - size : start;
    this.#button?.setTranslate(x, (height - size) / 2);
    // Set on each render, because the level or the description may have changed while the button
    // stayed.
    this.#button?.setAriaProperty('label', this.getAriaLabel());
    // An image hides what is in it from screen readers.
    this.setAriaRole(this.#button ? 'group' : 'img');
  }

  /** Read only once for all rows, since the page has to work out its styles for it. */
  #getIconStyle(name: 'open' | 'closed'): IconStyle {
    const cache = this.gantt.getOptionsCache();
    let style = cache.getFromCache(name) as IconStyle | undefined;
    if (!style) {
      style = ToolkitUtils.getIconStyle(this.context, String(this.gantt._resources[name] ?? ''));
      // Stored under the bare name, so nothing else may use "open" or "closed" as a key in this
      // cache.
      cache.putToCache(name, style);
    }
    return style;
  }

  _createExpandCollapseButton(isExpanded: boolean, size: number): IconButton {
    const icon = { style: this.#getIconStyle(isExpanded ? 'open' : 'closed'), size };
    // `toggle` is handed over unbound but needs `this`, so the label goes along as the last
    // argument.
    const button = new IconButton(this.context, 'borderless', icon, null, null, this.toggle, this);
    button.setAriaRole('button');
    this.gantt.getEventManager().associate(button, this);
    this.addChild(button);
    return button;
  }
}
