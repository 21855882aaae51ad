/*
 * Supplies a custom element with a bridge but no component behind it. The bridge logs creation,
 * attaching and detaching in the order they happen, and a test reaches it through the element to
 * read that log or to set a promise that holds up the creation.
 */
import {
  BaseCustomElementBridge,
  type BridgedElement,
  type PropertiesObject,
  registerBridgedElement,
} from 'zqs/zqcustomelement';
import { CustomElementUtils, ElementState } from 'zqs/zqcustomelement-utils';
import type { ComponentMetadata } from 'zqs/zqmetadatautils';

/** Backs an element without a component, as the bridges of components do with theirs. */
export class TestBridge extends BaseCustomElementBridge {
  /**
   * With "declare" no field is created here, so a value set by the base constructor isn't reset to
   * undefined.
   */
  declare properties: PropertiesObject;
  /** What happened, in order. */
  readonly log: string[] = [];
  /** What the creation waits for. */
  creation?: Promise<void>;

  override initializeBridge(...args: Parameters<BaseCustomElementBridge['initializeBridge']>): void {
    super.initializeBridge(...args);
    // The properties object is built from the element, the first argument, once the base class has
    // set up the bridge.
    this.properties = this._createPropertiesObject(args[0]);
  }

  override InitializeElement(element: BridgedElement): void {
    super.InitializeElement(element);
    BaseCustomElementBridge.__InitProperties(element, element);
  }

  /**
   * Without a promise set beforehand this returns undefined, and there is nothing to wait for.
   */
  override CreateComponent(): unknown {
    this.log.push('created');
    return this.creation;
  }

  override HandleAttached(): void {
    this.log.push('attached');
  }

  override HandleDetached(): void {
    this.log.push('detached');
  }
}

export type TestElement = BridgedElement & Record<string, unknown>;

export function registerTestElement(tagName: string, metadata: ComponentMetadata): void {
  registerBridgedElement(tagName, { descriptor: { metadata }, stateClass: ElementState }, TestBridge);
}

export function getTestBridge(element: Element): TestBridge {
  return CustomElementUtils.getElementBridge<TestBridge>(element) as TestBridge;
}
