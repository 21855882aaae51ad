import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Diagnostic, flattenDiagnosticMessage, type Program } from 'typescript/sync';
import { type ComponentSource, findComponents } from './analysis/components';
import { describeComponent, findElementLine } from './analysis/element-record';
import { SourceProgram } from './analysis/source-program';
import { addElementTypes } from './output/element-types';
import { type AnalyzedComponent, addMetadata } from './output/insertions';
import { writeDoclets, writeMetaFiles } from './output/metadata-file';
import { Packs } from './output/pack';
import { type ExceptionKey, TransformerError } from './reports';
import { Template } from './template';

export interface BuildOptions {
  /** The configuration of the project, which names its files and the compiler's options. */
  project: string;
  /** The files to compile. By default all of the project. */
  files?: readonly string[];
  /** Where the compiled modules and their declarations go. */
  outDir: string;
  /** The folder that the structure in `outDir` begins at. By default that of the configuration. */
  rootDir?: string;
  /** Where the metadata files go. */
  dtDir: string;
  /** Where the documentation of the components goes. By default none is written. */
  apiDocDir?: string;
  /** The folder of the templates for the types of elements. */
  templatePath?: string;
  /** Tells which file is at work. */
  debug?: boolean;
  /** Errors that are only to warn, where their kind allows it. */
  disabledExceptions?: readonly ExceptionKey[];
  /** Only where the toolkit itself is compiled. */
  coreTorvikBuildOptions?: {
    /** The major version of the toolkit below which elements also have their older names. */
    enableLegacyElement?: number;
  };
}

const TEMPLATES = fileURLToPath(new URL('templates', import.meta.url));

function write(file: string, text: string): void {
  mkdirSync(path.dirname(file), { recursive: true });
  writeFileSync(file, text);
}

function parseDiagnostic(diagnostic: Diagnostic): string {
  const message = flattenDiagnosticMessage(diagnostic, '\n');
  const { fileName, startPosition } = diagnostic;
  if (!fileName || !startPosition) return message;
  return `${fileName}:${startPosition.line + 1}:${startPosition.character + 1} - ${message}`;
}

function getHeader({ name, node }: ComponentSource): string {
  return TransformerError.getMsgHeader(name, node);
}

/** One run of the compiler over the files of a project. */
class Compilation {
  /** Each error once, in the order in which they turned up. */
  readonly errors = new Set<string>();
  readonly #options: BuildOptions;
  readonly #rootDir: string;
  readonly #sources: SourceProgram;
  readonly #template: Template;
  readonly #packs = new Packs();

  constructor(options: BuildOptions) {
    this.#options = options;
    this.#rootDir = path.resolve(options.rootDir ?? path.dirname(options.project));
    this.#template = new Template(options.templatePath ?? TEMPLATES);
    this.#sources = new SourceProgram(options.project, {
      outDir: path.resolve(options.outDir),
      rootDir: this.#rootDir,
      declaration: true,
      noEmit: false,
      allowImportingTsExtensions: false,
      rewriteRelativeImportExtensions: true,
    });
  }

  get #program(): Program {
    return this.#sources.program;
  }

  /** The files of the project, but not what an earlier run has written among them. */
  #listSources(): string[] {
    const outDir = path.resolve(this.#options.outDir) + path.sep;
    const isOutput = (file: string) => file.startsWith(outDir) && /\.(d\.[cm]?ts|[cm]?jsx?)$/.test(file);
    return this.#sources.fileNames.filter((file) => !isOutput(path.normalize(file)));
  }

  run(): void {
    const files = (this.#options.files ?? this.#listSources()).map((file) => path.resolve(file));
    this.#sources.load(files);
    for (const file of files) this.#compileFile(file);
    this.#handleDiagnosticMessages(files);
  }

  /** Writes a file's module, its declarations and the metadata of its components, unless one of these has an error. */
  #compileFile(file: string): void {
    const source = this.#program.getSourceFile(file);
    if (!source || source.isDeclarationFile) return;
    // The project's diagnostics name such a file. What it compiles to would land outside of `outDir`.
    if (!file.startsWith(this.#rootDir + path.sep)) return;
    const components = findComponents(source, this.#sources.checker).map((component) =>
      this.#analyze(component),
    );
    const types = {
      ...this.#options.coreTorvikBuildOptions,
      hasLine: (component: ComponentSource) =>
        findElementLine(component, this.#sources.checker) !== undefined,
    };
    this.#collectErrors(`${file}:`, () => {
      const analyzed = components.filter((component) => component !== undefined);
      if (analyzed.length < components.length) return;
      this.#log(`${file}: processing afterDeclaration`);
      for (const [target, { text }] of this.#program.getDeclarationEmit([file]).outputFiles) {
        write(target, addElementTypes(text, analyzed, this.#template, types));
      }
      this.#log(`${file}: processing imports...`);
      const module = analyzed.length > 0 && this.#sources.transpile(file, addMetadata(source, analyzed));
      for (const [target, { text }] of this.#program.getJavaScriptEmit([file]).outputFiles) {
        const compiled = module && (target.endsWith('.map') ? module.sourceMapText : module.outputText);
        write(target, compiled || text);
      }
      const { dtDir, apiDocDir } = this.#options;
      for (const { source: component, record } of analyzed) {
        this.#collectErrors(getHeader(component), () => {
          writeMetaFiles(record, dtDir);
          if (apiDocDir) writeDoclets(record, apiDocDir);
        });
      }
    });
  }

  #log(progress: string): void {
    if (this.#options.debug) console.log(progress);
  }

  #analyze(source: ComponentSource): AnalyzedComponent | undefined {
    return this.#collectErrors(getHeader(source), () => {
      const record = describeComponent(source, this.#sources.checker);
      const pack = this.#packs.getPackInfo(source.tagName, source.node.getSourceFile().fileName);
      return { source, record: pack ? { ...record, pack: pack.name } : record };
    });
  }

  /**
   * A fault in one component doesn't keep the others from being compiled.
   * @param header what stands before errors that don't say themselves where they come from
   */
  #collectErrors<T>(header: string, work: () => T): T | undefined {
    try {
      return work();
    } catch (error) {
      this.errors.add(error instanceof TransformerError ? error.message : `${header} ${error}`);
      return undefined;
    }
  }

  #handleDiagnosticMessages(files: readonly string[]): void {
    const program = this.#program;
    const diagnostics = [
      ...this.#sources.configFaults,
      ...program.getProgramDiagnostics(),
      ...program.getGlobalDiagnostics(),
      ...program.getSyntacticDiagnostics(files),
      ...program.getSemanticDiagnostics(files),
      ...program.getDeclarationDiagnostics(files),
    ];
    for (const diagnostic of diagnostics) this.errors.add(parseDiagnostic(diagnostic));
  }

  close(): void {
    this.#sources.close();
  }
}

/** Compiles a project with virtual-DOM components, and gives the errors. None of these means success. */
export function compile(options: BuildOptions): string[] {
  TransformerError.setDisabledList(options.disabledExceptions);
  const compilation = new Compilation(options);
  try {
    compilation.run();
    return [...compilation.errors];
  } finally {
    compilation.close();
  }
}
