import type { PlainRecord } from 'zqs/zqcore-base';
import { ArrayUtils } from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import type { ResolvedProperties, TemplateEngine } from 'zqs/zqtemplateengine-utils';
import { getPropertyNames, makeValidator } from './template-properties';

/** What a template says for one context. */
interface Resolution {
  context: PlainRecord;
  properties: ResolvedProperties;
}

/** The resolutions of a slot by key: those of the round that goes on, and those of the last that it may take over. */
interface Rounds {
  current: ZqMap<unknown, Resolution>;
  last: ZqMap<unknown, Resolution>;
}

function isSame(value: unknown, other: unknown): boolean {
  return Array.isArray(value) && Array.isArray(other) ? ArrayUtils.equals(value, other) : value === other;
}

function isSameContext(context: PlainRecord, other: PlainRecord): boolean {
  const names = Object.keys(context);
  return (
    names.length === Object.keys(other).length && names.every((name) => isSame(context[name], other[name]))
  );
}

function dispose(resolutions: ZqMap<unknown, Resolution>): void {
  for (const { properties } of resolutions.values()) properties.dispose();
  resolutions.clear();
}

/**
 * Evaluates templates for many contexts and follows what they read. When the contexts are gone through again, only
 * those are evaluated that have changed.
 */
export class TemplateRecords {
  readonly #rounds = new Map<string, Rounds>();

  /** @param onChange is told the slot whose template reads something that has changed */
  constructor(
    private readonly element: Element,
    private readonly onChange: (slot: string) => void,
  ) {}

  /** Begins to go through all contexts anew. What the last round didn't use is let go. */
  startRound(slots: readonly string[]): void {
    for (const slot of slots) {
      const rounds = this.#getRounds(slot);
      dispose(rounds.last);
      this.#rounds.set(slot, { current: rounds.last, last: rounds.current });
    }
  }

  /** Lets go of what this round hasn't used. */
  endRound(slot: string): void {
    dispose(this.#getRounds(slot).last);
  }

  /**
   * Has templates evaluated anew whose contexts hold something that has changed inside.
   * @param changed anything may have when absent
   */
  doubt(slots: readonly string[], changed?: ReadonlySet<unknown>): void {
    if (changed?.size === 0) return;
    const isMeant = (value: unknown) =>
      !changed || changed.has(value) || (Array.isArray(value) && value.some((part) => changed.has(part)));
    for (const slot of slots) {
      for (const resolution of this.#getRounds(slot).current.values()) {
        if (Object.values(resolution.context).some(isMeant)) resolution.context = {};
      }
    }
  }

  release(slots: readonly string[]): void {
    this.startRound(slots);
    for (const slot of slots) this.endRound(slot);
  }

  /**
   * The properties that the template gives its element of the tag. Throws where that element would refuse one.
   * @param key tells the contexts of a template apart
   */
  resolve(
    engine: TemplateEngine,
    template: HTMLTemplateElement,
    tagName: string,
    context: PlainRecord,
    key: unknown,
  ): PlainRecord {
    const { current, last } = this.#getRounds(template.slot);
    const known = current.get(key) ?? last.get(key);
    last.delete(key);
    if (known && isSameContext(context, known.context)) {
      current.set(key, known);
      return { ...known.properties.peek() };
    }
    known?.properties.dispose();
    current.delete(key);
    const names = getPropertyNames(tagName);
    const validate = makeValidator(template, tagName);
    const properties = engine.resolveProperties(
      this.element,
      template,
      tagName,
      names,
      context,
      null,
      validate,
    );
    // A template that fails is followed, too, since what it reads may still come. Each round tries it anew.
    const resolution: Resolution = { context: {}, properties };
    current.set(key, resolution);
    properties.subscribe(() => this.onChange(template.slot));
    const record = { ...properties.peek() };
    resolution.context = context;
    return record;
  }

  #getRounds(slot: string): Rounds {
    let rounds = this.#rounds.get(slot);
    if (!rounds) {
      rounds = { current: new ZqMap(), last: new ZqMap() };
      this.#rounds.set(slot, rounds);
    }
    return rounds;
  }
}
