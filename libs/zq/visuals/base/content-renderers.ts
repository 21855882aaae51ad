import type { PlainRecord } from 'zqs/zqcore-base';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import { type DrawingHost, HOST_CLASS } from './drawing-host';
import { TemplateHandler } from './item-templates';
import { LumoJsonPath } from './option-path';
import { RenderScheduleWidget } from './render-schedule';

/** An option that holds a renderer. */
export interface RendererOption {
  /** The place in the options, such as "tooltip/renderer". */
  path: string;
  /** The slot whose template may stand in for the renderer. */
  slot?: string;
}

/** What a renderer is told, and what becomes known of the content that it makes. */
export interface RendererContext extends PlainRecord {
  _lumocontext?: unknown;
  /** The slot of the template that made the content. */
  _templateName?: string;
  /** Ends the bindings of the content. */
  _templateCleanup?: () => void;
  /** The same for the content of a tip, which goes before the others. */
  _tooltipTemplateCleanup?: () => void;
}

/** What a renderer gives: content to show, or word that there is none. */
interface RendererResult {
  insert?: unknown;
  preventDefault?: boolean;
}

export type Renderer = (context: RendererContext) => RendererResult | null | undefined;

/** A renderer as the toolkit's components call it. */
type ComponentRenderer = (context: RendererContext) => unknown;

const TOOLTIP_SLOT = 'tooltipTemplate';
/** The names of what is shown in tips; the second is that of the older widgets. */
const TOOLTIPS = [TOOLTIP_SLOT, 'tooltip'];

/** Adds what is no concern of an application that looks at its context. */
function addHidden(context: RendererContext, values: Partial<RendererContext>): void {
  for (const [name, value] of Object.entries(values)) {
    Object.defineProperty(context, name, { value, configurable: true, writable: true });
  }
}

/** Another visualization is drawn by its component. Texts go in as texts, since they may come from anywhere. */
function toShownContent(host: DrawingHost, content: unknown): unknown {
  if (typeof content === 'string') return document.createTextNode(content);
  const isVisualization = content instanceof Element && content.classList.contains(HOST_CLASS);
  return (isVisualization ? host._GetLumoComponent(content) : null) ?? content ?? null;
}

/** Lets templates and functions of the application make content in the drawing, and ends that content in time. */
export abstract class ContentWidget extends RenderScheduleWidget {
  static override options: object = {};
  declare _TemplateHandler: TemplateHandler;
  /** By slot, what ends the bindings of each content that was made. */
  declare _templateMap: Map<string, Set<() => void>>;

  override _ComponentCreate(): void {
    this._templateMap = new Map();
    this._TemplateHandler = new TemplateHandler(this);
    super._ComponentCreate();
  }

  /** Whether templates read properties of their context that change while the content is there. */
  _NeedsTrackableProperties(): boolean {
    return false;
  }

  override _PrepareOptions(options: PlainRecord): void {
    super._PrepareOptions(options);
    this._FixCustomRenderers(options);
  }

  override _RenderComponent(options: PlainRecord, isResize = false): void {
    // What was made for the old drawing goes with it, but an open tip stays until it closes.
    if (!isResize) {
      for (const name of this._getTemplateNames()) if (!TOOLTIPS.includes(name)) this._CleanTemplate(name);
    }
    super._RenderComponent(options, isResize);
  }

  _GetComponentRendererOptions(): RendererOption[] {
    return [];
  }

  /** Puts renderers into the options that the component can call. The older widgets have theirs already. */
  _FixCustomRenderers(options: PlainRecord): void {
    if (!this._IsCustomElement()) return;
    for (const { path, slot } of this._GetComponentRendererOptions()) {
      const template = slot && this._TemplateHandler.getTemplate(slot);
      const place = new LumoJsonPath(options, path);
      if (template) this._ProcessInlineTemplateRenderer(options, path, template, slot);
      else if (place.getValue())
        place.setValue(this._WrapCustomElementRenderer(place.getValue() as Renderer), true);
    }
  }

  _ProcessInlineTemplateRenderer(
    options: PlainRecord,
    optionPath: string,
    template: HTMLTemplateElement,
    templateName: string,
  ): void {
    const makeRenderer = (engine: TemplateEngine) => {
      const render: Renderer = (context) => this._TemplateRenderer(context, engine, template, templateName);
      return this._WrapCustomElementRenderer(
        this._WrapInlineTemplateRenderer(render, templateName, optionPath),
      );
    };
    const { engine } = this._TemplateHandler;
    if (engine) new LumoJsonPath(options, optionPath).setValue(makeRenderer(engine), true);
    else
      this._DeferValue(
        options,
        optionPath,
        this._TemplateHandler.getTemplateEngine().then(makeRenderer),
        null,
      );
  }

  /** Elements override this to do more than the template does. */
  _WrapInlineTemplateRenderer(renderer: Renderer, _templateName: string, _optionPath: string): Renderer {
    return renderer;
  }

  _TemplateRenderer(
    context: RendererContext,
    engine: TemplateEngine,
    template: HTMLTemplateElement,
    templateName: string,
  ): RendererResult {
    const nodes = engine.execute(this._getRootElement(), template, context);
    const _templateCleanup = () => {
      for (const node of nodes) engine.clean(node);
    };
    // A virtual-DOM template that shows nothing gives an empty text in its place.
    if (nodes.every((node) => node instanceof Text && node.length === 0)) {
      _templateCleanup();
      return { preventDefault: true };
    }
    addHidden(context, { _templateCleanup, _templateName: templateName });
    return { insert: nodes };
  }

  /** A renderer that gives what the component is to show, or null. */
  _WrapCustomElementRenderer(renderer?: Renderer | null): ComponentRenderer | null {
    if (!renderer) return null;
    return (context) => {
      context._lumocontext = this._context;
      const result = renderer(context);
      const { _templateName: name, _templateCleanup: cleanUp } = context;
      if (name && cleanUp) this._AddTemplate(context);
      if (name === TOOLTIP_SLOT && cleanUp) {
        addHidden(context, { _tooltipTemplateCleanup: () => this._CleanContent(name, cleanUp) });
      }
      return result?.preventDefault === true ? null : toShownContent(this, result?.insert);
    };
  }

  /** Ends one content, unless that is done. */
  _CleanContent(templateName: string, cleanUp: () => void): void {
    if (this._templateMap.get(templateName)?.delete(cleanUp)) cleanUp();
  }

  /** Remembers to end the content that was made for the context. */
  _AddTemplate({ _templateName: name, _templateCleanup: cleanUp }: RendererContext): void {
    if (!name || !cleanUp) return;
    const cleanUps = this._templateMap.get(name) ?? new Set();
    this._templateMap.set(name, cleanUps.add(cleanUp));
  }

  /** Ends all content of a template. */
  _CleanTemplate(templateName: string): void {
    const cleanUps = this._templateMap.get(templateName) ?? [];
    this._templateMap.delete(templateName);
    for (const cleanUp of cleanUps) cleanUp();
  }

  _CleanAllTemplates(): void {
    for (const name of this._getTemplateNames()) this._CleanTemplate(name);
  }

  /** Elements may keep the content of their slots elsewhere than in the map. */
  _getTemplateNames(): Set<string> {
    const slots = this._GetComponentRendererOptions().flatMap(({ slot = [] }) => slot);
    return new Set([...slots, ...this._templateMap.keys()]);
  }
}
