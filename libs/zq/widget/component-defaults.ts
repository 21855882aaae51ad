import { CollectionUtils, type PlainRecord, ZqObject } from 'zqs/zqcore-base';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { type TextParameters, Translations } from 'zqs/zqtranslation';
import { _getSpecialContainerNames } from './component-marks';
import { OptionWidget } from './component-options';
import { _defineDynamicProperty, _getCompoundDynamicGetter, _mergeOptionLayers } from './computed-options';
import { __getDefaultOptions, type DynamicPropertyContext, type OptionDefaults } from './option-defaults';
import type { FactoryWidget } from './widget-factory';

/** Gives a component its texts and the option defaults that were registered for it. */
export class DefaultsWidget extends OptionWidget {
  declare _propertyContext?: DynamicPropertyContext;

  _setupDefaultOptions(classDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    const loadTexts = this._getTranslationSectionLoader();
    const { translations } = constructorOptions;
    if (loadTexts && acceptsDefaults(translations)) {
      _defineDynamicProperty(this, undefined, translations, this.options, 'translations', loadTexts);
    }
    this._loadGlobalDefaultOptions(classDefaults, constructorOptions);
  }

  /** Lays the registered defaults between those of the widget's class and what the creator gave. */
  _loadGlobalDefaultOptions(classDefaults: PlainRecord, constructorOptions: PlainRecord): void {
    const options = this.options as PlainRecord;
    for (const [option, values] of Object.entries(this._getRegisteredDefaults())) {
      const given = constructorOptions[option];
      if (!acceptsDefaults(given)) continue;
      const classDefault = classDefaults[option];
      const getter = _getCompoundDynamicGetter(values);
      if (getter) {
        const getContext = () => this._getDynamicPropertyContext();
        _defineDynamicProperty(this, classDefault, given, options, option, getter, getContext);
      } else {
        options[option] = _mergeOptionLayers([classDefault, ...values, given]);
      }
    }
  }

  /** The defaults that were registered for the widget and its bases, by option. */
  _getRegisteredDefaults(): OptionDefaults {
    const names: string[] = [];
    this._traverseWidgetHierarchy(({ widgetName }) => names.push(widgetName));
    return __getDefaultOptions([...names, 'default']);
  }

  /**
   * The default that an option goes back to: what was registered for it, over the element's own, over that of the class.
   */
  _getOptionDefault(option: string, elementDefault?: unknown): unknown {
    // A computed option finds its defaults by itself once it has no value.
    if (Object.getOwnPropertyDescriptor(this.options, option)?.get) return undefined;
    return this._findDefault(option, elementDefault);
  }

  _findDefault(option: string, elementDefault?: unknown): unknown {
    const classDefaults = Object.getPrototypeOf(this).options as PlainRecord;
    const values = this._getRegisteredDefaults()[option] ?? [];
    const getter = _getCompoundDynamicGetter(values);
    const registered = getter ? [getter(this._getDynamicPropertyContext())] : values;
    return _mergeOptionLayers([
      elementDefault === undefined ? classDefaults[option] : elementDefault,
      ...registered,
    ]);
  }

  /**
   * The option over its defaults, as the component uses it. Pages that set a record anew name only what they change in it,
   * and the option itself is then exactly that.
   */
  _getWithDefaults<K extends keyof this['options'] & string>(option: K): this['options'][K] {
    const texts = option === 'translations' ? this._getTranslationSectionLoader()?.() : undefined;
    const layers = [this._findDefault(option, texts), Reflect.get(this.options, option)];
    return _mergeOptionLayers(layers) as this['options'][K];
  }

  /** Where the component sits, as found when a computed default is first read. */
  _getDynamicPropertyContext(): DynamicPropertyContext {
    if (!this._propertyContext) {
      const [element] = this.element;
      const isCustomElement = this._IsCustomElement();
      this._propertyContext = {
        containers: _getSpecialContainerNames(element),
        element,
        isCustomElement,
        ...(isCustomElement && { customElement: this._getRootElement() }),
      };
    }
    return this._propertyContext;
  }

  /** Calls back for the widget's class and then for each registered base, up to `baseComponent`. */
  _traverseWidgetHierarchy(visit: (widgetClass: FactoryWidget) => void): void {
    let prototype = Object.getPrototypeOf(this);
    while (prototype) {
      if (Object.hasOwn(prototype, 'widgetFullName')) visit(prototype);
      prototype = Object.getPrototypeOf(prototype);
    }
  }

  /** The section of the toolkit's texts that holds the component's own. */
  _GetTranslationsSectionName(): string {
    return this.widgetFullName;
  }

  /** Reads the texts of the widget and its bases anew at each call, so that a change of locale shows. */
  _getTranslationSectionLoader(): (() => PlainRecord) | undefined {
    const names: string[] = [];
    this._traverseWidgetHierarchy(({ widgetFullName }) => names.push(widgetFullName));
    names[0] = this._GetTranslationsSectionName();
    const sections = names.filter((name) => !ZqObject.isEmpty(Translations.getComponentTranslations(name)));
    if (sections.length === 0) return undefined;
    sections.reverse();
    return () => CollectionUtils.mergeDeep({}, ...sections.map(Translations.getComponentTranslations));
  }

  /** One of the component's texts with its parameters put in: a record of them, or one after the other. */
  getTranslatedString(key: string, ...parameters: unknown[]): string {
    const pattern =
      this.option(`translations.${key}`) ??
      CustomElementUtils.getPropertyValue(this._getWithDefaults('translations'), key);
    return pattern == null
      ? key
      : Translations.applyParameters(String(pattern), toTextParameters(parameters));
  }
}

/** Defaults reach an option that its creator left out, or gave as a record that they complete. */
function acceptsDefaults(given: unknown): boolean {
  return given === undefined || CollectionUtils.isPlainObject(given);
}

function toTextParameters(parameters: unknown[]): TextParameters | null {
  if (parameters.length === 0) return {};
  const [first] = parameters;
  return parameters.length === 1 && typeof first === 'object' ? (first as TextParameters) : parameters;
}
