import { Assert, ZqObject } from 'zqs/zqcore-base';
import type { ComponentValidity } from './component-validity';
import { DefaultMessagingStrategy } from './default-messaging-strategy';
import type { MessagingStrategy } from './messaging-strategy';
import { PlaceholderMessagingStrategy } from './placeholder-messaging-strategy';

/** What messaging displays. Elements call the help "helpInstruction", widgets call it "title". */
export type MessagingArtifact =
  'messages' | 'converterHint' | 'validatorHint' | 'helpInstruction' | 'title' | 'labelEdge';

/** For each artifact the display kinds to use, the most wanted first. */
export type DisplayOptions = Partial<Record<MessagingArtifact, string | readonly string[]>>;

/** What a component has to tell its user now. */
export interface MessagingContent {
  validityState?: ComponentValidity;
  /** The first one is shown. */
  converterHint?: readonly string[];
  validatorHint?: readonly string[];
  /** The help instruction. */
  title?: string;
  /** Set when a required component turned empty or stopped being so. */
  hasNoValueToggled?: boolean;
}

/** What messaging asks of the value-editing component that it serves. */
export interface MessagingComponent {
  options: { displayOptions?: DisplayOptions | null };
  /** True while the application, and not messaging, has set the placeholder. */
  _customPlaceholderSet?: boolean;
  /** "displayOptions", "compact", or the word of a density in which all assistance shows under the field. */
  _getResolvedUserAssistance(): string;
  _ResolveLabelEdgeStrategyType(): string | undefined;
  _getValidatorHintsMC(): MessagingContent;
  _initAsyncValidatorMessagingHint(): void;
  widget(): JQuery<HTMLElement>;
  option(options: Record<string, unknown>, flags: { _context: { internalMessagingSet: boolean } }): unknown;
}

export type MessagingStrategyClass = new (artifacts: readonly MessagingArtifact[]) => MessagingStrategy;

/** The display kinds, each served by one strategy class. */
const STRATEGY_TYPE = {
  NONE: 'none',
  INLINE: 'inline',
  NOTEWINDOW: 'notewindow',
  PLACEHOLDER: 'placeholder',
  /** Shows everything under the field, for the densities that want it there. */
  INLINE_USER_ASSISTANCE: 'userassistance',
  LABEL_EDGE_INSIDE: 'inside',
  LABEL_EDGE_INSIDE_FORM_CNTRL: 'insideformcontrol',
} as const;

/** Shows the messages, hints, help and label of a value-editing component, with one strategy per display kind. */
export class ComponentMessaging extends ZqObject {
  static readonly _STRATEGY_TYPE = STRATEGY_TYPE;
  static readonly _strategyClasses = new Map<string, MessagingStrategyClass>();

  declare _component: MessagingComponent;
  declare _activated: boolean;
  declare _strategies: Map<string, MessagingStrategy>;
  declare _messagingContent: MessagingContent;
  declare _launcher: JQuery | null | undefined;
  declare _contentElement: JQuery | null | undefined;

  constructor(component: MessagingComponent) {
    super(component);
  }

  override Init(component: MessagingComponent): void {
    super.Init();
    this._component = component;
    this._activated = false;
    this._strategies = new Map();
    this._messagingContent = {};
  }

  static registerMessagingStrategy(type: string, strategyClass: MessagingStrategyClass): void {
    ComponentMessaging._strategyClasses.set(type, strategyClass);
  }

  /** Starts messaging, or lets it follow the component's options and elements as they are now. */
  activate(
    launcher: JQuery | null | undefined,
    contentElement: JQuery | null | undefined,
    content: MessagingContent,
  ): void {
    Assert.assertObject(content);
    this._launcher = launcher;
    this._contentElement = contentElement;
    Object.assign(this._messagingContent, content);
    this._activated = true;
    this._reactivate();
  }

  update(content: MessagingContent): void {
    Assert.assertObject(content);
    Object.assign(this._messagingContent, content);
    for (const strategy of this._strategies.values()) {
      if (strategy.shouldUpdate(content)) strategy.update();
    }
  }

  deactivate(): void {
    for (const strategy of this._strategies.values()) strategy.deactivate();
    this._strategies.clear();
    this._activated = false;
  }

  /** Lets go of what would leak if the component, which has left the page, never came back. */
  releaseResources(): void {
    for (const strategy of this._strategies.values()) strategy.releaseResources();
  }

  setupResources(): void {
    for (const strategy of this._strategies.values()) strategy.setupResources();
  }

  _isActive(): boolean {
    return this._activated;
  }

  /** Makes the strategies follow the display options. One that is still wanted is never made anew. */
  _reactivate(): void {
    for (const [type, artifacts] of this._strategyToArtifacts()) {
      const strategy = this._strategies.get(type);
      const wanted = artifacts.length > 0 || type === STRATEGY_TYPE.NONE;
      if (strategy && wanted) {
        strategy.reactivate(artifacts);
      } else if (strategy) {
        strategy.deactivate();
        this._strategies.delete(type);
      } else if (wanted) {
        this._addStrategy(type, artifacts);
      }
    }
  }

  _strategyToArtifacts(): Map<string, MessagingArtifact[]> {
    const assistance = this._component._getResolvedUserAssistance();
    if (assistance !== 'compact' && assistance !== 'displayOptions') {
      return this._getUserAssistanceStrategyToArtifactsObj();
    }
    const preferences = this._component.options.displayOptions ?? {};
    if (assistance === 'compact') {
      preferences.messages = STRATEGY_TYPE.NOTEWINDOW;
      preferences.validatorHint = STRATEGY_TYPE.NOTEWINDOW;
      preferences.converterHint = STRATEGY_TYPE.NOTEWINDOW;
    }
    return this._getResolvedMessagingDisplayOptions(preferences);
  }

  /** For the densities that show all assistance together under the field. */
  _getUserAssistanceStrategyToArtifactsObj(): Map<string, MessagingArtifact[]> {
    const type = STRATEGY_TYPE.INLINE_USER_ASSISTANCE;
    return this._getResolvedMessagingDisplayOptions({
      messages: type,
      converterHint: type,
      validatorHint: type,
      helpInstruction: type,
    });
  }

  /** The artifacts of every display kind. Kinds that lost theirs have an empty list, so that they are ended. */
  _getResolvedMessagingDisplayOptions(displayOptions: DisplayOptions): Map<string, MessagingArtifact[]> {
    const preferences = { ...displayOptions };
    this._addLabelStrategy(preferences);
    const artifacts = new Map<string, MessagingArtifact[]>();
    for (const type of ComponentMessaging._strategyClasses.keys()) artifacts.set(type, []);
    for (const [artifact, preference] of Object.entries(preferences)) {
      artifacts.get(this._resolveStrategyTypeForArtifact(preference))?.push(artifact as MessagingArtifact);
    }
    return artifacts;
  }

  _addLabelStrategy(preferences: DisplayOptions): void {
    const labelEdge = this._component._ResolveLabelEdgeStrategyType();
    preferences.labelEdge = this._resolveStrategyTypeForArtifact(labelEdge);
  }

  /** The first display kind that applies: one that has a strategy, and not a placeholder that is the application's. */
  _resolveStrategyTypeForArtifact(preference: string | readonly string[] | undefined): string {
    const types = typeof preference === 'string' ? [preference] : (preference ?? []);
    const applies = (type: string) =>
      ComponentMessaging._strategyClasses.has(type) &&
      !(type === STRATEGY_TYPE.PLACEHOLDER && this._component._customPlaceholderSet);
    return types.find(applies) ?? STRATEGY_TYPE.NONE;
  }

  _addStrategy(type: string, artifacts: readonly MessagingArtifact[]): void {
    const StrategyClass = ComponentMessaging._strategyClasses.get(type) as MessagingStrategyClass;
    const strategy = new StrategyClass(artifacts);
    this._strategies.set(type, strategy);
    strategy.activate(this);
  }
}
ZqObject.createSubclass(ComponentMessaging, ZqObject, 'zq.ComponentMessaging');

ComponentMessaging.registerMessagingStrategy(STRATEGY_TYPE.NONE, DefaultMessagingStrategy);
ComponentMessaging.registerMessagingStrategy(STRATEGY_TYPE.PLACEHOLDER, PlaceholderMessagingStrategy);
