import type { LumoContext } from '../scene/rendering-context';
import {
  addDomEventListener,
  getEventForSyntax,
  getUseCaptureFromOptions,
  removeDomEventListener,
} from './dom-listeners';
import { getDragFeedback } from './drag-feedback';
import { getIconStyle, getImageUrl, getImageUrls } from './image-urls';
import { getLinkCallback } from './links';
import {
  addClassName,
  appendChildElem,
  createSvgDocument,
  getAttrNullNS,
  getUrlById,
  getUrlPathById,
  hasAttrNullNS,
  removeAttrNullNS,
  removeClassName,
  SVG_NS,
  setAttrNullNS,
  setHref,
} from './svg-elements';

/** Removes from what a drag tells of its items whatever belongs to this page alone, and gives the record back. */
function cleanDragDataContext<T extends object>(dataContext: T): T {
  for (const name of ['component', 'componentElement', 'parentElement']) {
    Reflect.deleteProperty(dataContext, name);
  }
  return dataContext;
}

/** Gives a drawing a size of its own, in pixels, instead of that of the element around it. */
function setSvgSize(context: LumoContext, width: number, height: number): void {
  const root = context.getSvgDocument();
  setAttrNullNS(root, 'width', width);
  setAttrNullNS(root, 'height', height);
}

/** What the toolkit and the components on it do with the page's elements. */
export const ToolkitUtils = {
  SVG_NS,
  addClassName,
  addDomEventListener,
  appendChildElem,
  cleanDragDataContext,
  createSvgDocument,
  getAttrNullNS,
  getDragFeedback,
  getEventForSyntax,
  getIconStyle,
  getImageUrl,
  getImageUrls,
  getLinkCallback,
  getUrlById,
  getUrlPathById,
  getUseCaptureFromOptions,
  hasAttrNullNS,
  removeAttrNullNS,
  removeClassName,
  removeDomEventListener,
  setAttrNullNS,
  setHref,
  setSvgSize,
};
