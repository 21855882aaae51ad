import { type AgentInfo, AgentUtils } from '../base/agent-utils';
import zq, { registerLegacyNamespaceProp, ZqObject } from '../base/zqcore-base';
import $ from '../dom/zqjquery';
import { getDefaultBundle } from './translation-bundles';
import { Context } from './zqcontext';
import { BUNDLE_PREFIX, type Bundle, loadModule } from './zqloader';
import { services } from './zqservices';
import './toolkit-texts';

/** The three template engines, by the module that holds each. */
const ENGINE = {
  OBSERVABLE: 'zqs/zqtemplateengine-observable',
  VDOM_OBSERVABLE: 'zqs/zqtemplateengine-vdom-observable',
  VDOM: 'zqs/zqtemplateengine-vdom',
} as const;
type EngineKind = (typeof ENGINE)[keyof typeof ENGINE];

export type DeviceType = 'phone' | 'tablet' | 'others';

/** Compiles the binding layer's expressions in place of its own compiler. */
export interface ExpressionEvaluatorFactory {
  createEvaluator(expression: string): {
    /** @param scopes records in which names are looked up, the innermost first */
    evaluate(scopes: unknown[]): unknown;
  };
}

/** The page's loader of module ids, where an application brings one of its own. */
interface PageLoader {
  version?: string;
  toUrl?(id: string): string;
}

let locale: string | undefined;
let translations: Bundle | undefined;
let resourceBase: string | undefined;
let expressionEvaluator: ExpressionEvaluatorFactory | undefined;
const engines = new Map<EngineKind, Promise<unknown>>();

function isLanguageTag(text: string): boolean {
  try {
    return Intl.getCanonicalLocales(text).length === 1;
  } catch {
    return false;
  }
}

function getPageLoader(): PageLoader | undefined {
  return (globalThis as { require?: PageLoader }).require;
}

/** The page's language, else the browser's. */
function getInitialLocale(): string {
  const candidates = [document.documentElement.lang, navigator.language];
  return candidates.find((tag) => tag && isLanguageTag(tag)) ?? 'en';
}

/**
 * Loads the data for converters and time zones, where an application uses them.
 * @returns puts them in force
 */
async function loadLocaleData(tag: string): Promise<() => void> {
  const { localeData, timezoneData } = services;
  if (!localeData) return () => {};
  const names = ['/localeElements', ...(timezoneData?.__getBundleNames() ?? [])];
  const bundles = await Promise.all(names.map((name) => loadModule<Bundle>(BUNDLE_PREFIX + tag + name)));
  const [elements, ...timezoneBundles] = bundles;
  return () => {
    if (!ZqObject.isEmpty(elements)) localeData.__updateBundle({ ...elements });
    for (const bundle of timezoneBundles) timezoneData?.__mergeIntoLocaleElements(bundle);
  };
}

async function loadLocale(tag: string): Promise<void> {
  const { localeData, timezoneData } = services;
  const [texts, loadedData] = await Promise.all([
    loadModule<Bundle>(`${BUNDLE_PREFIX}${tag}/zqtranslations`),
    loadLocaleData(tag),
  ]);
  // What has come into use in the meantime needs data too.
  const isLate = services.localeData !== localeData || services.timezoneData !== timezoneData;
  const useData = isLate ? await loadLocaleData(tag) : loadedData;
  // All at once and only now: a switch that fails leaves the former locale whole.
  translations = texts;
  useData();
}

/** The toolkit's configuration for the whole page. */
export class Config {
  static getLocale(): string {
    locale ??= getInitialLocale();
    return locale;
  }

  /**
   * Switches to another locale and calls back once its texts and data have loaded; when one of them can't be
   * loaded the call never comes. Start no second switch before that.
   * @returns whether the switch worked
   */
  static async setLocale(newLocale: string, callback?: () => void): Promise<boolean> {
    const busyContext = Context.getPageContext().getBusyContext();
    const resolve = busyContext.addBusyState({ description: `switching to the locale "${newLocale}"` });
    try {
      const isLoaded = await loadLocale(newLocale).then(
        () => true,
        () => false,
      );
      if (isLoaded) {
        locale = newLocale;
        callback?.();
      }
      return isLoaded;
    } finally {
      resolve();
    }
  }

  /** The texts of the current locale; `Translations` reads them. */
  static _getTranslationBundle(): Bundle {
    return translations ?? getDefaultBundle('zqtranslations');
  }

  /** The texts of these lines are fixed, also "Kestavo Torvik", which is the toolkit's name in them. */
  static getVersionInfo(): string {
    const lines = [`Kestavo Torvik Version: ${zq.version}`, `Kestavo Torvik Revision: ${zq.revision}`];
    if (globalThis.navigator) {
      lines.push(`Browser: ${navigator.userAgent}`, `Browser Platform: ${navigator.platform}`);
    }
    const libraries = [
      ['DOM Library', $.fn?.jquery],
      ['Widget Factory', ($ as { ui?: { version?: string } }).ui?.version],
      ['Binding Library', services.getBindingLibraryVersion?.()],
      ['Module Loader', getPageLoader()?.version],
    ];
    for (const [name, version] of libraries) {
      if (version) lines.push(`${name} Version: ${version}`);
    }
    return lines.map((line) => `${line}\n`).join('');
  }

  /** The folder above the toolkit's module folder, when the page's own loader can tell addresses. */
  static _getZqBaseUrl(): string | undefined {
    // An id in the module folder that no bundle can hold; the core itself may be served from elsewhere.
    return getPageLoader()
      ?.toUrl?.('zqs/_foo_')
      .replace(/[^/]*$/, '../');
  }

  /** Sets the folder from which the toolkit's own files are served. */
  static setResourceBaseUrl(url: string): void {
    resourceBase = url.replace(/\/?$/, '/');
  }

  /** @param path relative to the toolkit's library base, such as "resources/images/rotate.cur" */
  static getResourceUrl(path: string): string {
    const base = new URL(resourceBase ?? Config._getZqBaseUrl() ?? '.', document.baseURI);
    return new URL(path, base).href;
  }

  static getDeviceType(): DeviceType {
    const touchSystems: AgentInfo['os'][] = [
      AgentUtils.OS.IOS,
      AgentUtils.OS.ANDROID,
      AgentUtils.OS.WINDOWSPHONE,
    ];
    if (!touchSystems.includes(AgentUtils.getAgentInfo().os)) return 'others';
    return Math.min(screen.width, screen.height) < 600 ? 'phone' : 'tablet';
  }

  /** The form in which components render; tablets and desktops share the large one. */
  static getDeviceRenderMode(): DeviceType {
    return Config.getDeviceType() === 'phone' ? 'phone' : 'others';
  }

  static getExpressionEvaluator(): ExpressionEvaluatorFactory | undefined {
    return expressionEvaluator;
  }

  static setExpressionEvaluator(factory: ExpressionEvaluatorFactory | undefined): void {
    expressionEvaluator = factory;
  }

  /** The engine that renders the templates of a toolkit element. */
  static __getTemplateEngine(options: {
    customElement: Element;
    needsTrackableProperties?: boolean;
  }): Promise<unknown> {
    const state = services.getElementState?.(options.customElement);
    if (state?.getBindingProviderType() !== 'vdom') return Config._getEngineByType(ENGINE.OBSERVABLE);
    const tracks = options.needsTrackableProperties || state.getUseObservablesFlag?.();
    return Config._getEngineByType(tracks ? ENGINE.VDOM_OBSERVABLE : ENGINE.VDOM);
  }

  static _getEngineByType(kind: EngineKind): Promise<unknown> {
    let engine = engines.get(kind);
    if (!engine) {
      engine = loadModule<{ default: unknown }>(kind).then((module) => module.default);
      engines.set(kind, engine);
      // Components that come later try again.
      engine.catch(() => engines.delete(kind));
    }
    return engine;
  }
}

registerLegacyNamespaceProp('Config', Config);
