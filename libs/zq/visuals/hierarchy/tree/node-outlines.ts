import { Agent, Container, type Context, Stroke } from 'zqs/zqlumo-toolkit';
import type { LumoTreeNode } from './tree-node';
import type { TreeViewOptions } from './tree-options';

export type NodeState = 'selected' | 'hovered' | 'focused';

/** What separates a ring in one colour from whatever lies around it. */
const EDGE = '#ffffff';

/** The lines around a node in a state, from the widest on. */
function getStrokes(state: NodeState, { nodeDefaults }: TreeViewOptions): Stroke[] {
  const { hoverColor, selectedInnerColor, selectedOuterColor } = nodeDefaults;
  if (state === 'hovered') return [new Stroke(hoverColor, 1, 2)];
  if (state === 'focused') return [new Stroke(EDGE, 1, 5), new Stroke(Agent.getFocusColor(), 1, 3)];
  return [new Stroke(selectedOuterColor, 1, 4), new Stroke(selectedInnerColor, 1, 1.5)];
}

/**
 * Draws the lines that show the states of nodes above all nodes. So none of them covers those of its neighbour, and
 * nothing that the pointer is on has to move for them.
 */
export class NodeOutlines extends Container {
  constructor(
    context: Context,
    private readonly options: TreeViewOptions,
  ) {
    super(context);
    this.setMouseEnabled(false);
  }

  show(node: LumoTreeNode, state: NodeState): Container {
    const outline = new Container(this.context);
    const strokes = getStrokes(state, this.options);
    for (const stroke of strokes) {
      const line = node.CreateOutline(strokes[0].getWidth() / 2);
      line.setStroke(stroke);
      outline.addChild(line);
    }
    this.addChild(outline);
    return outline;
  }
}
