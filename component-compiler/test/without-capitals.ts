import { vi } from 'vitest';

const compiler = await vi.importActual<typeof import('typescript/sync')>('typescript/sync');

class API extends compiler.API {
  constructor(options: ConstructorParameters<typeof compiler.API>[0]) {
    super({ ...options, useCaseSensitiveFileNames: false });
  }
}

/** "typescript/sync" as on Windows and most Macs, where capitals make no difference in the names of files. */
export default { ...compiler, API };
