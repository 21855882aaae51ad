import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';

interface PackDescription {
  name: string;
  type: 'pack' | 'mono-pack';
}

/** A group of components that are published together, whose tags begin with the name of the pack. */
export class VCompPack {
  readonly name: string;

  constructor({ name }: PackDescription) {
    this.name = name;
  }

  static isTorvikPack(description: Partial<PackDescription> | undefined): description is PackDescription {
    return Boolean(description?.name) && ['pack', 'mono-pack'].includes(description?.type ?? '');
  }

  isVCompInPack(tagName: string): boolean {
    return tagName.startsWith(`${this.name}-`);
  }
}

function getComponentJSONObj(folder: string): Partial<PackDescription> | undefined {
  const file = path.join(folder, 'component.json');
  if (!existsSync(file)) return undefined;
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch (error) {
    console.log(`Invalid JSON read from file ${file}`, (error as Error).message);
    return undefined;
  }
}

/** Finds the packs of components, which are described in the folder above that of a component's source. */
export class Packs {
  readonly #packs = new Map<string, VCompPack | null>();

  getPackInfo(tagName: string, sourceFile: string): VCompPack | null {
    const folder = path.dirname(path.dirname(sourceFile));
    if (folder === path.parse(folder).root) return null;
    let pack = this.#packs.get(folder);
    if (pack === undefined) {
      const description = getComponentJSONObj(folder);
      pack = VCompPack.isTorvikPack(description) ? new VCompPack(description) : null;
      this.#packs.set(folder, pack);
    }
    return pack?.isVCompInPack(tagName) ? pack : null;
  }
}
