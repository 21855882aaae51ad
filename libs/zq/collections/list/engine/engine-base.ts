import { AnimationUtils, type EffectDescription, type EffectRecord } from 'zqs/zqanimation';
import { BusyTasks } from 'zqs/zqbusytasks';
import { type BaseComponent, Components, type OptionFlags } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import type { ContentHandler, ItemRenderer } from '../content/content-handler';
import type { ListOptions } from '../list-options';
import { CARD_LAYOUT_CLASS, LIST_CLASSES, type ListClasses } from '../style-classes';
import { LIST_THEME_NAMES, type ListAction, type ListTheme, readListTheme } from './theme-defaults';

const THEME_MISSING =
  'Cannot find zq-list-view option defaults, which might be caused by missing Torvik css file';

/**
 * The engine behind a list. Each class of the chain that begins here adds one ability and calls only those before it.
 * Methods with a leading capital are for other components that build on the list: they may override them.
 */
export class ListEngineBase {
  /** The element that holds the items. */
  readonly list: HTMLElement;
  /** Around it, with what else belongs to the list. By default it is also what scrolls. */
  readonly container: HTMLElement;
  readonly tasks: BusyTasks;
  protected contentHandler: ContentHandler | null = null;
  #theme?: ListTheme;
  #template?: HTMLTemplateElement | null;

  /** @param component has the options of a list. Those that mean something else to it, its own engine reads. */
  constructor(readonly component: BaseComponent) {
    this.list = component.element[0];
    this.container = component.OuterWrapper ?? document.createElement('div');
    this.tasks = new BusyTasks(this.list, 'ListView');
  }

  get classes(): ListClasses {
    return LIST_CLASSES;
  }

  GetOption<K extends keyof ListOptions>(name: K): ListOptions[K] {
    return (this.component.options as ListOptions)[name];
  }

  /** Stores and announces what the list itself has changed. */
  SetOption<K extends keyof ListOptions>(name: K, value: ListOptions[K], flags?: OptionFlags): void {
    const _context = { internalSet: true, ...flags?._context };
    this.component._internalSetOptions({ [name]: value }, { ...flags, _context });
  }

  /** Raises an event. False when a listener refuses what it announces. */
  Trigger(type: string, event: Event | null, detail: PlainRecord): boolean {
    return this.component._trigger(type, event, detail);
  }

  /** An element as pages get it: those that create the list on a plain element work with the DOM utility library. */
  protected present(item: HTMLElement | null): unknown {
    return this.component._IsCustomElement() ? item : $(item as HTMLElement);
  }

  protected presentAll(items: HTMLElement[]): unknown {
    return this.component._IsCustomElement() ? items : $(items);
  }

  signalTaskStart(description: string): () => void {
    return this.tasks.start(description);
  }

  getTranslatedString(key: string, ...parameters: unknown[]): string {
    return this.component.getTranslatedString(key, ...parameters);
  }

  /** Whether the items are rows and cells of a grid. Lists of choices or links answer false. */
  ShouldUseGridRole(): boolean {
    return true;
  }

  isCardLayout(): boolean {
    const { component } = this;
    const carrier = component._IsCustomElement() ? this.container : this.list;
    return carrier.classList.contains(CARD_LAYOUT_CLASS) || this.GetOption('display') === 'card';
  }

  isExpandable(): boolean {
    return this.GetOption('drillMode') === 'collapsible';
  }

  GetRootElement(): HTMLElement {
    return this.container;
  }

  getWidgetConstructor(): unknown {
    return this.component._IsCustomElement() ? undefined : Components.__GetWidgetConstructor(this.list);
  }

  _GetCustomElement(): HTMLElement {
    return this.component._GetCustomElement();
  }

  _FixRendererContext(context: PlainRecord): PlainRecord {
    return this.component._FixRendererContext(context);
  }

  _getItemRenderer(): ItemRenderer | null {
    return this.GetOption('item')?.renderer ?? null;
  }

  getItemTemplate(): HTMLTemplateElement | null {
    this.#template ??= this.#findTemplate();
    return this.#template;
  }

  /** Takes in a template that the page has given the list since. */
  protected forgetItemTemplate(): void {
    this.#template = undefined;
  }

  #findTemplate(): HTMLTemplateElement | null {
    if (!this.component._IsCustomElement()) return null;
    const { itemTemplate: added } = CustomElementUtils.getSlotMap(this.list);
    // The element hands its children to the list, but the template is no item.
    if (added) this.container.append(...added);
    const template = CustomElementUtils.getSlotMap(this.container).itemTemplate?.at(-1);
    return template instanceof HTMLTemplateElement ? template : null;
  }

  /** What the theme says about the list. Lists of other kinds have entries of their own. */
  getStyleValues(): ListTheme {
    return readListTheme(LIST_THEME_NAMES);
  }

  _getOptionDefaults(): ListTheme {
    if (!this.#theme) {
      this.#theme = this.getStyleValues();
      if (!this.#theme.showIndicatorDelay) Logger.error(THEME_MISSING);
    }
    return this.#theme;
  }

  getAnimationEffect(action: ListAction): EffectRecord | EffectRecord[] | null {
    return (this._getOptionDefaults().animation[action] as EffectRecord) || null;
  }

  StartAnimation(
    element: HTMLElement,
    action: ListAction,
    effect: EffectDescription = this.getAnimationEffect(action),
  ): Promise<void> {
    return AnimationUtils.startAnimation(element, action, effect, this.component);
  }

  usesSkeletons(): boolean {
    return this._getOptionDefaults().loadIndicator !== 'icon';
  }

  /** Milliseconds until the list tells that its items are late. */
  _getShowStatusDelay(): number {
    return DomUtils.getCSSTimeUnitAsMillis(this._getOptionDefaults().showIndicatorDelay || '250ms');
  }
}
