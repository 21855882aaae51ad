/** A pattern for addresses. It may be found anywhere in them. */
export type Scope = RegExp | string;

/** Unlike `test`, `search` forgets where the pattern was last found. */
export const isInScope = (url: string, scope: Scope): boolean => url.search(scope) >= 0;
