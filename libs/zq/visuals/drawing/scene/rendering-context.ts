import { LumoScheduler } from '../animation/scheduler';
import { Agent } from '../page/agent';
import { getDefaultFont } from '../style/default-font';
import type { LumoCustomTooltipManager } from '../tooltips/action-popup-manager';
import { HtmlTooltipManager } from '../tooltips/html-tooltip';
import type { Displayable } from './displayable';
import { DrawingDocument } from './drawing-document';
import { generateActiveElementId, HostAccessibility } from './host-accessibility';
import { type EntranceKey, KeyboardFocusList } from './keyboard-focus';
import { sceneServices } from './scene-services';
import { LumoStage } from './stage';

export type ReadingDirection = 'ltr' | 'rtl';

/** One drawing in an element of the page: its stage, and what everything on that shares. */
export class LumoContext extends DrawingDocument {
  static #count = 0;

  readonly #stage: LumoStage;
  readonly #accessibility: HostAccessibility;
  readonly #keyboardFocus: KeyboardFocusList;
  readonly #tooltipManagers = new Map<string, HtmlTooltipManager>();
  readonly #customTooltipManagers = new Map<string, LumoCustomTooltipManager>();
  readonly #fontFamilies = new Map<string, string>();
  #scheduler?: LumoScheduler;
  #readingDirection?: ReadingDirection;
  #fontSize!: string;
  #fontFamily!: string;

  constructor(container: HTMLElement, id?: string | null, referenceElement?: Element | null) {
    super(container, id, referenceElement);
    this.#accessibility = new HostAccessibility(container);
    this.#keyboardFocus = new KeyboardFocusList(container);
    this.#stage = new LumoStage(this, this.getSvgDocument(), `${id || `_lumo${LumoContext.#count}`}_stage`);
    LumoContext.#count += 1;
    this.setDefaultFontSize(LumoContext.DEFAULT_FONT_SIZE);
    this.setDefaultFontFamily(LumoContext._DEFAULT_FONT_FAMILY);
    this.setDefaultFontWeight(LumoContext._DEFAULT_FONT_WEIGHT);
    // Texts have the colour of those in the page around, and read as their alignment expects.
    this.#stage.SetSvgProperty('fill', 'currentColor');
    this.#stage.SetSvgProperty('direction', Agent.isRightToLeft(this) ? 'rtl' : 'ltr');
    this.getSvgDocument().append(this.#stage.getElem());
  }

  static get DEFAULT_FONT_SIZE(): string {
    return getDefaultFont().size;
  }

  static get _DEFAULT_FONT_FAMILY(): string {
    return getDefaultFont().family;
  }

  static get _DEFAULT_FONT_WEIGHT(): string {
    return getDefaultFont().weight;
  }

  static requestAnimationFrame(callback: FrameRequestCallback): number {
    return window.requestAnimationFrame(callback);
  }

  static cancelAnimationFrame(id: number): void {
    window.cancelAnimationFrame(id);
  }

  static _generateActiveElementId(displayable: Displayable): string {
    return generateActiveElementId(displayable);
  }

  getStage(): LumoStage {
    return this.#stage;
  }

  /** A drawing in another element that belongs to this one, such as a popup. */
  createContext(element: HTMLElement, id: string): LumoContext {
    const context = new LumoContext(element, id);
    if (this.#readingDirection) context.setReadingDirection(this.#readingDirection);
    const { isCustomElement, getThemeBehavior, getNumberConverter, zq } = this;
    return Object.assign(context, { isCustomElement, getThemeBehavior, getNumberConverter, zq });
  }

  /** Absent until the host has told it. */
  getReadingDirection(): ReadingDirection | undefined {
    return this.#readingDirection;
  }

  setReadingDirection(direction: ReadingDirection): void {
    this.#readingDirection = direction;
    this.#stage.SetSvgProperty('direction', direction);
  }

  getDefaultFontSize(): string {
    return this.#fontSize;
  }

  /** @param size a style length, such as "14px" */
  setDefaultFontSize(size: string): void {
    this.#fontSize = size;
    this.#stage.SetSvgProperty('font-size', size);
  }

  getDefaultFontFamily(): string {
    return this.#fontFamily;
  }

  setDefaultFontFamily(family: string): void {
    this.#fontFamily = family;
    this.#stage.SetSvgProperty('font-family', family);
  }

  setDefaultFontWeight(weight: string): void {
    this.#stage.SetSvgProperty('font-weight', weight);
  }

  /** One spelling for all of a list of families. */
  _normalizeFontFamily(family: string): string {
    let normalized = this.#fontFamilies.get(family);
    if (normalized === undefined) {
      normalized = family.replaceAll(', ', ',').replaceAll('"', "'");
      this.#fontFamilies.set(family, normalized);
    }
    return normalized;
  }

  /** @param id keeps a tip of its own apart from the one that all share */
  getTooltipManager(id = '_lumoTooltip'): HtmlTooltipManager {
    return getOrMake(this.#tooltipManagers, `${id}${this.#stage.getId()}`, (elementId) => {
      return new HtmlTooltipManager(this, elementId);
    });
  }

  /** The manager of the popup that offers actions. */
  getCustomTooltipManager(id = '_lumoCustomTooltip'): LumoCustomTooltipManager {
    return getOrMake(this.#customTooltipManagers, `${id}${this.#stage.getId()}`, (elementId) => {
      return sceneServices.createCustomTooltipManager(this, elementId);
    });
  }

  hideTooltips(): void {
    for (const manager of this.#getTips()) manager.hideTooltip();
  }

  /** Takes the tips' elements off the page. The next tip brings its own back. */
  releaseTooltipResources(): void {
    for (const manager of this.#getTips()) manager.release();
  }

  /** "application" for what the user can work with, "img" for what he can only look at. */
  setAriaRole(role: string | null): void {
    this.#accessibility.setRole(role);
  }

  /** Whether people can work with the drawing. */
  isInteractive(): boolean {
    return this.#accessibility.isInteractive;
  }

  /** A label that the application gave stays. */
  setAriaLabel(label?: string | null): void {
    this.#accessibility.setLabel(label);
  }

  /** Tells assistive technology which of the drawn things the user is at. */
  setActiveElement(displayable: Displayable): void {
    this.#accessibility.setActiveElement(displayable);
  }

  /** @param displayables those that take the keyboard, in the order of Tab */
  setKeyboardFocusArray(displayables: readonly Displayable[]): void {
    this.#keyboardFocus.replace(displayables);
  }

  getCurrentKeyboardFocus(): Displayable | undefined {
    return this.#keyboardFocus.getCurrent();
  }

  setCurrentKeyboardFocus(displayable: Displayable): boolean {
    return this.#keyboardFocus.setCurrent(displayable);
  }

  resetCurrentKeyboardFocus(event: EntranceKey): void {
    this.#keyboardFocus.reset(event);
  }

  getScheduler(): LumoScheduler {
    this.#scheduler ??= new LumoScheduler();
    return this.#scheduler;
  }

  /** Lets go of the page. Destroy what is drawn first. */
  override destroy(): void {
    super.destroy();
    this.hideTooltips();
    this.releaseTooltipResources();
    this.#keyboardFocus.release();
  }

  #getTips() {
    return [...this.#tooltipManagers.values(), ...this.#customTooltipManagers.values()];
  }
}

function getOrMake<V>(values: Map<string, V>, id: string, make: (id: string) => V): V {
  let value = values.get(id);
  if (!value) {
    value = make(id);
    values.set(id, value);
  }
  return value;
}
