import type { Router } from './router';

let root: Router | undefined;

/** The page's one root router. It is set by the module that makes it, which the address adapters must not import. */
export function getRootRouter(): Router {
  return root as Router;
}

export function setRootRouter(router: Router): void {
  root = router;
}
