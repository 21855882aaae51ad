import type { SubIdLocator } from 'zqs/zqcomponentcore';
import { ComponentEventsWidget } from './component-events';

/** The texts in square brackets. One at the very start names no part. */
function getBracketed(subId: string): string[] {
  return Array.from(subId.matchAll(/(?<!^)\[([^\]]*)\]/g), ([, text]) => text);
}

/** Finds the parts of a drawing for automated tests: by locators from outside, by texts such as "item[2]" inside. */
export abstract class LocatorWidget extends ComponentEventsWidget {
  static override options: object = {};

  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (!locator) return super.getNodeBySubId(locator);
    const subId = this._ConvertLocatorToSubId(locator);
    return this._component?.getAutomation?.().getDomElementForSubId(subId) ?? null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const element = node instanceof Element ? node : node.parentElement;
    const subId = this._component?.getAutomation?.().getSubIdForDomElement(element);
    // Test tools take an empty record for a part that has no name outside.
    return subId == null ? null : (this._ConvertSubIdToLocator(subId) as SubIdLocator);
  }

  /** Gives the `subId` itself for what is no part that the element knows. */
  _ConvertLocatorToSubId(locator: SubIdLocator): string {
    return locator.subId;
  }

  /** Gives an empty record for what is no part that the element knows. */
  _ConvertSubIdToLocator(_subId: string): Partial<SubIdLocator> {
    return {};
  }

  /** The numbers in "taskbar[2][5]". */
  _GetIndexPath(subId: string): number[] {
    return getBracketed(subId).map(Number);
  }

  _GetFirstIndex(subId: string): number {
    return Number(this._GetFirstBracketedString(subId));
  }

  /** "[2][5]" for the numbers. */
  _GetStringFromIndexPath(indexPath: readonly number[]): string {
    return indexPath.map((index) => `[${index}]`).join('');
  }

  _GetFirstBracketedString(subId: string): string {
    return getBracketed(subId)[0];
  }
}
