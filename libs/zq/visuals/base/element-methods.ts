import type { SubIdLocator } from 'zqs/zqcomponentcore';

/** The methods that the elements of all visualizations have. */
export interface VisualMethods {
  refresh(): void;
  whenReady(): Promise<boolean>;
  getNodeBySubId(locator: SubIdLocator): Element | null;
  getSubIdByNode(node: Node): SubIdLocator | null;
}

export const VISUAL_METHODS = { refresh: {}, whenReady: {}, getNodeBySubId: {}, getSubIdByNode: {} };
