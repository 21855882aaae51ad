import { existsSync } from 'node:fs';
import path from 'node:path';
import {
  API,
  type APIRequestGenerator,
  type Checker,
  type Diagnostic,
  type ParsedCommandLine,
  type Program,
  type RawCompilerOptions,
  ScriptTarget,
  type Snapshot,
  type TranspileOutput,
} from 'typescript/sync';

/** Something to find out from the compiler, in as many steps as it takes. */
export type Question<Answer> = APIRequestGenerator<Answer>;

/** The sources of a project with their types. Only those files are read that somebody asks for, and what they import. */
export class SourceProgram {
  /** What is wrong with the configuration itself. */
  readonly configFaults: readonly Diagnostic[];
  readonly #api: API;
  readonly #fileNames: readonly string[];
  readonly #compilerOptions: RawCompilerOptions;
  #files = new Set<string>();
  #snapshot?: Snapshot;
  #program?: Program;
  /** By path, for the files that are loaded. */
  #names?: Map<string, string>;

  /**
   * @param configFile the project's configuration
   * @param compilerOptions options that go before those of the configuration
   */
  constructor(configFile: string, compilerOptions: RawCompilerOptions = {}) {
    this.#api = new API({ cwd: path.dirname(path.resolve(configFile)) });
    const { fileNames, options, errors } = this.#readConfig(path.resolve(configFile));
    this.configFaults = errors;
    this.#fileNames = fileNames;
    this.#compilerOptions = { ...options, ...compilerOptions };
  }

  /** In new projects, the configuration often has no files itself, but leads to others, one of them for components. */
  #readConfig(file: string): ParsedCommandLine {
    const config = this.#api.parseConfigFile(file);
    if (config.fileNames.length > 0) return config;
    let first: ParsedCommandLine | undefined;
    for (const { path: place } of config.projectReferences ?? []) {
      // A folder stands for the configuration in it.
      const name = place.replace(/(?<!\.json)$/, '/tsconfig.json');
      // Once there is one, others may be missing, such as that for tests in a container.
      if (first && !existsSync(name)) continue;
      const other = this.#api.parseConfigFile(name);
      if (other.fileNames.length === 0) continue;
      if (other.options.jsx) return other;
      first ??= other;
    }
    return first ?? config;
  }

  /** All files of the project. */
  get fileNames(): readonly string[] {
    return this.#fileNames;
  }

  get program(): Program {
    if (!this.#program) throw new Error('No file has been loaded');
    return this.#program;
  }

  get checker(): Checker {
    return this.program.getProject().checker;
  }

  /** The name of a file whose path a symbol tells. Where capitals make no difference, paths have none. */
  getFileName(path: string): string {
    const { program } = this;
    this.#names ??= new Map(
      program.getSourceFileNames().map((name) => [program.getCanonicalFileName(name), name]),
    );
    return this.#names.get(path) ?? path;
  }

  /** Adds files, and reads those anew that have changed. */
  load(files: readonly string[], changed: readonly string[] = []): void {
    const size = this.#files.size;
    for (const file of files) this.#files.add(file);
    const setup = { rootFiles: [...this.#files], compilerOptions: this.#compilerOptions };
    this.#names = undefined;
    if (!this.#snapshot || !this.#program) {
      const snapshot = this.#api.createSnapshot({ createPrograms: [setup] });
      [this.#program] = snapshot.operation.createdPrograms;
      this.#snapshot = snapshot;
      return;
    }
    if (changed.length === 0 && size === this.#files.size) return;
    const { id } = this.#program as Program<never>;
    const previous = this.#snapshot;
    this.#snapshot = previous.update({
      reconfigurePrograms: [{ id, ...setup }],
      fileNotifications: { changed: [...changed] },
      ensurePrograms: true,
    });
    this.#program = this.#snapshot.getProgram(id);
    previous.dispose();
  }

  /** Compiles a text in place of a file of the program. */
  transpile(fileName: string, text: string): TranspileOutput {
    const { target } = this.#compilerOptions;
    // "esnext" leaves decorators as they are, which no browser reads.
    const readable = target === ScriptTarget.ESNext ? ScriptTarget.ES2025 : target;
    const compilerOptions = { ...this.#compilerOptions, target: readable };
    return this.#api.transpileModule(text, { fileName, compilerOptions });
  }

  /** Asks many things at once. The compiler is a process of its own, and each message to it takes its time. */
  ask<Answer>(questions: readonly Question<Answer>[]): Answer[] {
    return questions.length > 0 ? this.#api.batch(...questions) : [];
  }

  close(): void {
    this.#api.close();
  }
}
