/*
 * Turns command-line arguments into one call of build, and its outcome into an exit status. The
 * arguments are checked first, so that a missing one prints the usage and no module is written. An
 * error that build throws is printed as its message alone, without a stack.
 */
import { readArguments } from '../component-compiler/read-arguments';
import { build } from './Bundler';
import { MODULE_FORMS } from './plain-modules';

const USAGE = `Usage: l10nBundleBuilder --rootDir=<folder> --bundleName=<file> --locale=<locale> --outDir=<folder>

  --rootDir            the folder of the root bundle; its folders "de", "pt-BR" and so on hold the translations
  --bundleName         the name of the bundle's file in each of these folders, such as app-strings.json
  --locale             the locale of the root bundle
  --outDir             where the modules go

  --additionalLocales  further locales that get a module, such as de-AT,de-CH
  --module             also writes plain modules: ${MODULE_FORMS.join(', ')}
  --hooks              a module that exports typeImport, otherImports or convertor
  --exportType         true: the modules export the bundle's type
`;

/** Runs the command and gives its exit status. */
export async function run(args: readonly string[]): Promise<number> {
  const { rootDir, bundleName, locale, outDir, ...others } = readArguments(args);
  // An unknown form such as "umd" gives undefined here, as a missing --module does; the check
  // below refuses just the former.
  const form = MODULE_FORMS.find((name) => name === others.module);
  if (!rootDir || !bundleName || !locale || !outDir || (others.module && !form)) {
    console.error(USAGE);
    return 1;
  }
  try {
    // "de-AT, de-CH," becomes two locales: the filter drops the empty piece after the last comma.
    await build({
      rootDir,
      bundleName,
      locale,
      outDir,
      additionalLocales: others.additionalLocales?.split(/[\s,]+/).filter(Boolean),
      module: form,
      hooks: others.hooks,
      exportType: others.exportType === 'true',
    });
    return 0;
  } catch (error) {
    console.error((error as Error).message);
    return 1;
  }
}
