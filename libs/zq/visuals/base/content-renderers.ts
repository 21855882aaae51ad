import type { PlainRecord } from 'zqs/zqcore-base';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import { type DrawingHost, HOST_CLASS } from './drawing-host';
import { trackContext, updateContext } from './followed-context';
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
  /** The same at most once: for whoever drops the content before the drawing goes. */
  _contentCleanup?: () => void;
  /** The same for the content of a tip. */
  _tooltipTemplateCleanup?: () => void;
  /** The template that made the content, if that follows the context. */
  _template?: HTMLTemplateElement;
  /** Has such content show what another context says. False when it has ended. */
  _followContext?: (next: PlainRecord) => boolean;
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
export function addHidden(context: RendererContext, values: Partial<RendererContext>): void {
  for (const [name, value] of Object.entries(values)) {
    Object.defineProperty(context, name, { value, configurable: true, writable: true });
  }
}

/**
 * Another visualization is drawn by its component, except in tips, which are elements of the page. Texts go in as texts,
 * since they may come from anywhere.
 */
function toShownContent(host: DrawingHost, content: unknown, { parentElement }: RendererContext): unknown {
  if (typeof content === 'string') return document.createTextNode(content);
  const isVisualization = content instanceof Element && content.classList.contains(HOST_CLASS);
  const isDrawn = isVisualization && !(parentElement instanceof HTMLElement);
  return (isDrawn ? host._GetLumoComponent(content) : null) ?? content ?? null;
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
    if (!isResize) this._CleanOldContent();
    super._RenderComponent(options, isResize);
  }

  /**
   * Ends what was made for the old drawing, except for an open tip, which stays until it closes. Elements whose content
   * outlives renders override this: there, whoever drops a content calls the `_contentCleanup` of its context.
   */
  _CleanOldContent(): void {
    for (const name of this._getTemplateNames()) if (!TOOLTIPS.includes(name)) this._CleanTemplate(name);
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
    const isFollowed = this._NeedsTrackableProperties();
    if (isFollowed) {
      // What follows this very context goes on.
      if (context._template === template && this._isContentKept(context)) return { preventDefault: true };
      trackContext(context, engine);
    }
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
    if (isFollowed) addHidden(context, { _template: template, _followContext: this._getFollower(context) });
    return { insert: nodes };
  }

  _getFollower(context: RendererContext): RendererContext['_followContext'] {
    return (next) => {
      const isKept = this._isContentKept(context);
      if (isKept) updateContext(context, next);
      return isKept;
    };
  }

  /** A renderer that gives what the component is to show, or null. */
  _WrapCustomElementRenderer(renderer?: Renderer | null): ComponentRenderer | null {
    if (!renderer) return null;
    return (context) => {
      context._lumocontext = this._context;
      const result = renderer(context);
      this._AddTemplate(context);
      if (context._templateName === TOOLTIP_SLOT) {
        addHidden(context, { _tooltipTemplateCleanup: context._contentCleanup });
      }
      return result?.preventDefault === true ? null : toShownContent(this, result?.insert, context);
    };
  }

  /** Whether the content that was made for the context has not ended yet. */
  _isContentKept({ _templateName: name = '', _templateCleanup: cleanUp }: RendererContext): boolean {
    return cleanUp !== undefined && this._templateMap.get(name)?.has(cleanUp) === true;
  }

  /** Ends one content, unless that is done. */
  _CleanContent(templateName: string, cleanUp: () => void): void {
    if (this._templateMap.get(templateName)?.delete(cleanUp)) cleanUp();
  }

  /** Remembers to end the content that was made for the context, unless somebody does so earlier through that. */
  _AddTemplate(context: RendererContext): void {
    const { _templateName: name, _templateCleanup: cleanUp } = context;
    if (!name || !cleanUp) return;
    const cleanUps = this._templateMap.get(name) ?? new Set();
    this._templateMap.set(name, cleanUps.add(cleanUp));
    addHidden(context, { _contentCleanup: () => this._CleanContent(name, cleanUp) });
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
