import { LumoContext } from '../scene/rendering-context';

/** An empty drawing on the page, 400 by 300 pixels large. */
export function makeContext(id?: string): LumoContext {
  const container = document.createElement('div');
  container.style.cssText = 'position: absolute; left: 20px; top: 10px; width: 400px; height: 300px';
  document.body.append(container);
  return new LumoContext(container, id);
}
