import { findComponents } from './analysis/components';
import { describeComponent, findPropsFiles } from './analysis/element-record';
import { SourceProgram } from './analysis/source-program';
import { addMetadata } from './output/insertions';

export interface TransformedSource {
  text: string;
  /** The files that the props of the components stand in, whose changes change the metadata. */
  propsFiles: string[];
}

/** Adds metadata to the sources of components, one file after the other. */
export class SourceTransform {
  readonly #sources: SourceProgram;
  readonly #changed = new Set<string>();

  /** @param project the configuration that tells the types */
  constructor(project: string) {
    this.#sources = new SourceProgram(project);
  }

  /** A file is not what it was when it was read. */
  noteChange(file: string): void {
    this.#changed.add(file);
  }

  transform(file: string): TransformedSource {
    // What is declared for the whole project is there without an import.
    const declarations = this.#sources.fileNames.filter((name) => /\.d\.[cm]?ts$/.test(name));
    this.#sources.load([...declarations, file], [...this.#changed]);
    this.#changed.clear();
    const { checker, program } = this.#sources;
    const source = program.getSourceFile(file);
    if (!source) throw new Error(`${file} can't be read`);
    const components = findComponents(source, checker);
    const analyzed = components.map((component) => ({
      source: component,
      record: describeComponent(component, checker),
    }));
    const propsFiles = components.flatMap((component) => findPropsFiles(component, checker));
    const names = propsFiles.map((path) => this.#sources.getFileName(path));
    return { text: addMetadata(source, analyzed), propsFiles: [...new Set(names)] };
  }

  close(): void {
    this.#sources.close();
  }
}
