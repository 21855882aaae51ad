import { createElement, getUrlById } from '../page/svg-elements';
import type { ClipPath } from '../paint/clip-path';
import type { Mask } from '../paint/mask';
import { LumoSvgFilterUtils, type Shadow } from '../paint/shadow';
import { SvgShapeUtils } from '../paint/svg-shape-utils';
import { setOwner } from './element-owner';
import { DisplayableUtils } from './measuring';
import type { LumoContext } from './rendering-context';
import { TransformedNode } from './transform';

interface SharedDefinition {
  getId(): string | null;
}

const NO_SHADOWS: Shadow[] = [];

/** Moves attributes from one element to another. */
export function transferAttributes(from: Element, to: Element, names: readonly string[]): void {
  for (const name of names) {
    const value = from.getAttribute(name);
    if (!value) continue;
    from.removeAttribute(name);
    to.setAttribute(name, value);
  }
}

/**
 * A node that can be clipped and masked, and can throw shadows. SVG applies all three inside the transform of their
 * element. They belong outside, so a node with a transform gets a group around it that carries them.
 */
export abstract class ClippedNode extends TransformedNode {
  declare private outerGroup: SVGElement | null;
  declare private clipPathId: string | null;
  declare private maskId: string | null;
  declare private shadows: Shadow[];
  declare private filter: SVGElement | null;

  override Init(...args: Parameters<TransformedNode['Init']>): void {
    super.Init(...args);
    this.outerGroup = null;
    this.clipPathId = null;
    this.maskId = null;
    this.shadows = NO_SHADOWS;
    this.filter = null;
  }

  override getOuterElem(): SVGElement {
    return this.outerGroup ?? this._getBodyElem();
  }

  /** Shows only what lies inside a clip path; everything without one. */
  setClipPath(clipPath?: ClipPath | null): void {
    this.clipPathId = this.replaceDefinition(
      'clip-path',
      this.clipPathId,
      clipPath,
      SvgShapeUtils.addClipPath,
    );
  }

  /** Lets the drawing fade out where the mask says so. */
  setMask(mask?: Mask | null): void {
    this.maskId = this.replaceDefinition('mask', this.maskId, mask, SvgShapeUtils.addMask);
  }

  addDrawEffect(effect: Shadow): void {
    this.shadows = [...this.shadows, effect];
    this._applyDrawEffects();
  }

  removeAllDrawEffects(): void {
    if (this.shadows.length === 0) return;
    this.shadows = NO_SHADOWS;
    this._applyDrawEffects();
  }

  _applyDrawEffects(): void {
    if (this.filter) {
      this.getOuterElem().removeAttribute('filter');
      this.context.removeDefs(this.filter);
    }
    this.filter = LumoSvgFilterUtils.createFilter(this.shadows, this);
    if (!this.filter) return;
    this.context.appendDefs(this.filter);
    this.getEffectElem().setAttribute('filter', getUrlById(this.filter.id));
  }

  _createOuterGroupElem(): SVGElement {
    const group = createElement('g', this._makeElementId('_outer'));
    const body = this._getBodyElem();
    body.replaceWith(group);
    group.append(body);
    transferAttributes(body, group, DisplayableUtils.ATTRS_TRANSFERABLE_TO_OUTER);
    setOwner(group, this);
    this.outerGroup = group;
    return group;
  }

  private getEffectElem(): SVGElement {
    return this.outerGroup ?? (this._hasMatrix() ? this._createOuterGroupElem() : this._getBodyElem());
  }

  /** The id of the definition in use afterwards. */
  private replaceDefinition<D extends SharedDefinition>(
    attribute: 'clip-path' | 'mask',
    currentId: string | null,
    definition: D | null | undefined,
    add: (definition: D, context: LumoContext) => boolean,
  ): string | null {
    const id = definition?.getId() || null;
    if (id === currentId) return id;
    if (definition && id) {
      this.context.increaseGlobalDefReference(id);
      add(definition, this.context);
      this.getEffectElem().setAttribute(attribute, getUrlById(id));
    } else {
      this.getOuterElem().removeAttribute(attribute);
    }
    this.context.decreaseGlobalDefReference(currentId);
    return id;
  }
}
