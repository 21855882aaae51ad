/*
 * Turns a tree of records into a scene of drawn nodes and links, and a scene into the context that
 * a layout works on. Nodes come first, containers before their children, because a link is drawn
 * only when both its ends are among the drawn nodes; links that stand for others come last.
 * Objects of the previous scene go on in the new one where pane and kind still fit, and the rest
 * are made anew. Old objects that find no place are not removed here.
 */
import { KeyUtils } from 'zqs/zqcore-base';
import { Agent, type Container } from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import type {
  DiagramLinkDefaults,
  DiagramLinkRecord,
  DiagramNodeDefaults,
  DiagramNodeRecord,
  DiagramOptions,
} from '../diagram-options';
import { DiagramScene } from '../diagram-scene';
import { findCommonContainer, LumoDiagramLayoutContext } from '../layout/layout-context';
import { LumoDiagramLayoutContextLink, LumoDiagramLayoutContextNode } from '../layout/layout-records';
import { LumoDiagramLink } from '../links/diagram-link';
import { LumoDiagramNode } from '../nodes/diagram-node';
import { LumoDiagramStyleUtils } from '../nodes/node-styles';
import { makePromotedLinks } from './promoted-links';
import type { RecordTree } from './record-tree';

function countLinksBelow(pane: Container): number {
  let count = 0;
  // Stops at the first child that isn't a link, so that a new first node lies above the links at
  // the bottom of the pane. For link, link, node the result is 2.
  while (pane.getChildAt(count) instanceof LumoDiagramLink) count += 1;
  return count;
}

/** Makes the nodes and links of some records. What was drawn for the same ones stays, with all that people do there. */
class SceneBuilder {
  readonly scene = new DiagramScene();
  readonly #options: DiagramOptions;
  readonly #isProvided: boolean;
  readonly #nodeDefaults: DiagramNodeDefaults;
  readonly #linkDefaults: DiagramLinkDefaults;
  readonly #hiddenCategories: ReadonlySet<string>;

  constructor(
    private readonly diagram: Diagram,
    private readonly tree: RecordTree,
    private readonly previous: DiagramScene | null,
  ) {
    this.#options = diagram.getOptions();
    this.#isProvided = diagram.isDataProviderMode();
    this.#nodeDefaults = LumoDiagramStyleUtils.getNodeDefaultStyles(this.#options);
    this.#linkDefaults = LumoDiagramStyleUtils.getLinkDefaultStyles(this.#options, false);
    this.#hiddenCategories = new Set(this.#options.hiddenCategories);
  }

  build(): DiagramScene {
    this.#addNodes(this.tree.roots, null);
    this.#addLinks(this.tree.links, this.#linkDefaults, false);
    if (this.#options.promotedLinkBehavior !== 'none') this.#addPromotedLinks();
    return this.scene;
  }

  #addNodes(records: readonly DiagramNodeRecord[], parent: LumoDiagramNode | null): void {
    const { scene, diagram, tree } = this;
    const ids: unknown[] = parent ? [] : scene.rootIds;
    if (parent) scene.childIds.set(parent.getId(), ids);
    let last: LumoDiagramNode | null = null;
    for (const record of records) {
      // One that stands twice in the data is shown once, also where these lead back to themselves.
      if (scene.nodes.has(record.id)) continue;
      // Ids are noted before the node is made, so hidden ones stand in these lists too, but not in
      // scene.nodes. With A, hidden B and a new C, the ids are A, B, C, and C is placed right
      // after A, as last still holds A.
      ids.push(record.id);
      scene.nodeIds.push(record.id);
      const children = tree.getChildren(record) ?? [];
      const isDisclosed = children.length > 0 && diagram._isNodeDisclosed(record.id);
      const node: LumoDiagramNode | null = this.#makeNode(record, parent, last, isDisclosed);
      if (!node) continue;
      last = node;
      // Must come before the children are walked: a record that turns up again below itself is
      // then known, and the recursion ends.
      scene.nodes.set(record.id, node);
      if (isDisclosed) this.#addNodes(children, node);
    }
  }

  /**
   * Nothing for one that is hidden.
   * @param last the one before it in the data, and so for screen readers
   */
  #makeNode(
    record: DiagramNodeRecord,
    parent: LumoDiagramNode | null,
    last: LumoDiagramNode | null,
    isDisclosed: boolean,
  ): LumoDiagramNode | null {
    if (this.#isNodeHidden(record)) return null;
    const { diagram } = this;
    const pane = parent?.childPane ?? diagram.nodesPane;
    const known = this.previous?.nodes.get(record.id);
    // A node that changes its container, or that opens or closes, can't go on and is made anew.
    const isKept = known?.getParent() === pane && known.isDisclosed() === isDisclosed;
    // This shortcut is for data providers. Otherwise nodeProperties takes part and may say
    // something new of an unchanged record, so the styles are worked out again and the kept node
    // is updated.
    if (isKept && this.#isProvided && known.isDrawnFrom(record)) return known;
    const data = LumoDiagramStyleUtils.getNodeStyles(
      this.#options,
      record,
      this.#nodeDefaults,
      this.#isProvided,
    );
    if (isKept) {
      known.update(data, record);
      return known;
    }
    const node = new LumoDiagramNode(diagram, data, record, parent?.getId(), isDisclosed);
    pane.addChildAt(node, last ? pane.getChildIndex(last) + 1 : countLinksBelow(pane));
    diagram.getEventManager()?.associate(node, node);
    node.draw();
    return node;
  }

  #addPromotedLinks(): void {
    // Hidden links are left out of the list that promoted ones are made from, judged by the
    // defaults of ordinary links. The results are tested again in #addLinks, with the promoted
    // defaults.
    const links = this.tree.links.filter((record) => !this.#isLinkHidden(record, this.#linkDefaults));
    const promoted = makePromotedLinks(this.scene, this.tree, links, (record) => this.#isNodeHidden(record));
    this.#addLinks(promoted, LumoDiagramStyleUtils.getLinkDefaultStyles(this.#options, true), true);
  }

  #addLinks(records: readonly DiagramLinkRecord[], defaults: DiagramLinkDefaults, isPromoted: boolean): void {
    const { scene, diagram } = this;
    for (const record of records) {
      scene.linkIds.push(record.id);
      const [start, end] = [scene.nodes.get(record.startNode), scene.nodes.get(record.endNode)];
      // An end is missing where its node is hidden, unknown or inside a closed container. The id
      // stays in linkIds all the same.
      if (!start || !end || this.#isLinkHidden(record, defaults)) continue;
      const groupId = findCommonContainer(record.startNode, record.endNode, (id) =>
        scene.nodes.get(id)?.getGroupId(),
      );
      // Neighbours have the same direct container. If start is in X and end in Y, both inside Z, a
      // new link goes to the end of Z's child pane, over X and Y. Links between neighbours go in
      // at index 0, so a later one lies below an earlier one.
      const isAmongNeighbours = KeyUtils.equals(start.getGroupId(), end.getGroupId());
      const topPane = isAmongNeighbours ? diagram.linksPane : diagram.nodesPane;
      const pane = scene.nodes.get(groupId)?.childPane ?? topPane;
      const known = this.previous?.links.get(record.id);
      const isKept = known?.getParent() === pane && known.isPromoted() === isPromoted;
      if (isKept && this.#isProvided && known.isDrawnFrom(record)) {
        scene.links.set(record.id, known);
        continue;
      }
      const isComplete = isPromoted || this.#isProvided;
      const data = LumoDiagramStyleUtils.getLinkStyles(this.#options, record, defaults, isComplete);
      if (isKept) {
        known.update(data, record);
        scene.links.set(record.id, known);
        continue;
      }
      const link = new LumoDiagramLink(diagram, data, record, groupId, isPromoted);
      link.draw();
      scene.links.set(record.id, link);
      // Links between neighbours lie below these, others above all that they cross.
      pane.addChildAt(link, isAmongNeighbours ? 0 : pane.getNumChildren());
      diagram.getEventManager()?.associate(link, link);
    }
  }

  #isNodeHidden(record: DiagramNodeRecord): boolean {
    if (this.#hiddenCategories.size === 0) return false;
    const describe = this.#isProvided ? null : this.#options.nodeProperties;
    const categories = LumoDiagramStyleUtils.getCategories(record, describe, this.#nodeDefaults);
    // A node without categories goes by its id as text, so id 7 is hidden by the category "7".
    // Links have no such fallback: without categories they aren't hidden.
    return this.#isHidden(categories.length > 0 ? categories : [String(record.id)]);
  }

  #isLinkHidden(record: DiagramLinkRecord, defaults: DiagramLinkDefaults): boolean {
    if (this.#hiddenCategories.size === 0) return false;
    // Links that stand for others are no records of the application, so linkProperties isn't asked
    // about them.
    const describe = this.#isProvided || record._links ? null : this.#options.linkProperties;
    return this.#isHidden(LumoDiagramStyleUtils.getCategories(record, describe, defaults));
  }

  #isHidden(categories: readonly string[]): boolean {
    return categories.some((category) => this.#hiddenCategories.has(category));
  }
}

/** @param previous what is shown, if any of that can stay */
export function buildScene(diagram: Diagram, tree: RecordTree, previous: DiagramScene | null): DiagramScene {
  return new SceneBuilder(diagram, tree, previous).build();
}

/** @param previous what the last layout has said of the same nodes and links */
export function makeLayoutContext(
  diagram: Diagram,
  scene: DiagramScene,
  previous?: LumoDiagramLayoutContext | null,
): LumoDiagramLayoutContext {
  const context = new LumoDiagramLayoutContext();
  context.setLocaleR2L(Agent.isRightToLeft(diagram.getCtx()));
  const makeRecord = (node: LumoDiagramNode): LumoDiagramLayoutContextNode => {
    const record = new LumoDiagramLayoutContextNode(node, context);
    // Nested nodes are entered here as well, while addNode below gets just the roots.
    context.addNodeToMap(record);
    record.setChildNodes(scene.getChildren(node.getId()).map(makeRecord));
    return record;
  };
  for (const node of scene.getRoots()) context.addNode(makeRecord(node));
  for (const link of scene.links.values()) context.addLink(new LumoDiagramLayoutContextLink(link, context));
  // Comes last, when the new context already holds its nodes and links.
  if (previous) context.copyFrom(previous);
  return context;
}
