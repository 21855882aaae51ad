import type { Plugin } from 'vite';

/**
 * Gives virtual-DOM components their metadata while Vite compiles them, so that nobody writes it by hand.
 * @param project the configuration that tells the types. Default: the nearest `tsconfig.json` from Vite's root upwards.
 */
export function compileComponents(project?: string): Promise<Plugin>;
