import type { SubIdLocator } from 'zqs/zqcomponentcore';

/** The methods that the elements of all visualizations have. */
export interface VisualMethods {
  /** Makes it anew, after a change that it can't hear of. */
  refresh(): void;
  /** Answers once nothing is left to draw. */
  whenReady(): Promise<boolean>;
  /** The node of a part that has a name. */
  getNodeBySubId(locator: SubIdLocator): Element | null;
  /** Names the part that a node belongs to. */
  getSubIdByNode(node: Node): SubIdLocator | null;
}

export const VISUAL_METHODS = { refresh: {}, whenReady: {}, getNodeBySubId: {}, getSubIdByNode: {} };
