/*
 * Checks the arguments of the command, hands them to `compile` and turns the outcome into an exit
 * status. It returns the status and doesn't end the process itself, so that the caller decides
 * when to exit.
 */
import { existsSync } from 'node:fs';
import { compile } from './compile';
import { readArguments } from './read-arguments';

const USAGE = `Usage: compileComponents --project=<tsconfig.json> --outDir=<folder> --dtDir=<folder>

  --project  the configuration of the project, which names its files and the compiler's options
  --outDir   where the modules and their declarations go
  --dtDir    where the metadata of the components goes, for tools that help to design pages

  --rootDir    the folder that the structure in --outDir begins at; by default that of the configuration
  --apiDocDir  where their documentation goes, for publishDocs; by default none is written
`;

/** Runs the command and gives its exit status. */
export function run(args: readonly string[]): number {
  const { project, outDir, dtDir, rootDir, apiDocDir } = readArguments(args);
  // An empty value counts as missing, as in `--outDir=`.
  if (!project || !outDir || !dtDir) {
    console.error(USAGE);
    return 1;
  }
  // Tested before compiling, so that a mistyped path gives one plain message.
  if (!existsSync(project)) {
    console.error(`There is no ${project}`);
    return 1;
  }
  const errors = compile({ project, outDir, dtDir, rootDir, apiDocDir });
  for (const error of errors) console.error(error);
  // Any error that `compile` returns makes the status 1, after all of them have been printed.
  return errors.length > 0 ? 1 : 0;
}
