import { createElement, createSvgDocument } from '../page/svg-elements';

const ID = '_lumoSharedDefs';
/** The host of every visualization has this class until its component has ended. */
const HOST_CLASS = 'zq-lumobase';

function createPageDefinitions(): HTMLElement {
  const holder = document.createElement('div');
  holder.id = ID;
  Object.assign(holder.style, { position: 'absolute', left: '0px', top: '0px', width: '0px', height: '0px' });
  const svg = createSvgDocument();
  svg.setAttribute('width', '0px');
  svg.setAttribute('height', '0px');
  svg.append(createElement('defs'));
  holder.append(svg);
  document.body.append(holder);
  return holder;
}

/** Puts a definition where all drawings of the page can refer to it. */
export function appendPageDefinition<E extends Element>(element: E): E {
  const holder = document.getElementById(ID) ?? createPageDefinitions();
  holder.querySelector('defs')?.append(element);
  return element;
}

/** The last visualization takes them with it. */
export function releasePageDefinitions(): void {
  if (document.getElementsByClassName(HOST_CLASS).length === 1) document.getElementById(ID)?.remove();
}
