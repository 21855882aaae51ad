/*
 * Covers the helpers between the drawing and the page: attributes, references by id, spoken texts,
 * links, pictures, drag images and events. Much of it is checked by its effect in a real browser
 * page, such as which element lies at a point, because a well-formed string does not prove that
 * the browser understands it. Spies on window are taken back after each test.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { Logger } from 'zqs/zqlogger';
import { BaseEvent } from '../events/event-wrappers';
import { Agent } from '../page/agent';
import { AriaUtils, ResourceUtils } from '../page/aria-text';
import { createElement, createSvgDocument } from '../page/svg-elements';
import { ToolkitUtils } from '../page/toolkit-utils';
import { Rect } from '../shapes/rect';
import { makeContext } from './make-context';

afterEach(() => {
  vi.restoreAllMocks();
});

describe('attributes', () => {
  it('stand only where they say something', () => {
    const text = createElement('text');
    // The last argument is the default of the attribute. A value equal to it is not written, and
    // removes what was there before.
    ToolkitUtils.setAttrNullNS(text, 'text-anchor', 'end', 'start');
    ToolkitUtils.setAttrNullNS(text, 'opacity', 0.5, 1);
    expect(text.getAttributeNames()).toEqual(['text-anchor', 'opacity']);
    ToolkitUtils.setAttrNullNS(text, 'text-anchor', 'start', 'start');
    // The text '1' counts as the default 1, so the attribute goes although the types differ.
    ToolkitUtils.setAttrNullNS(text, 'opacity', '1', 1);
    expect(text.getAttributeNames()).toEqual([]);
  });

  it('hold each class once', () => {
    const group = createElement('g');
    // The repeated name and the empty one add nothing; later, removing a name that is not there
    // changes nothing either.
    for (const name of ['a', 'b', 'a', '']) ToolkitUtils.addClassName(group, name);
    expect(group.getAttribute('class')).toBe('a b');
    ToolkitUtils.removeClassName(group, 'a');
    ToolkitUtils.removeClassName(group, 'c');
    expect(group.getAttribute('class')).toBe('b');
  });
});

describe('references', () => {
  it.each(['plain', '1st', 'with "quotes" and blanks', 'a)b\\c', 'größe'])(
    'find the id %s, also after the route has changed',
    (id) => {
      // A base element redirects relative addresses, much as a change of route can. References
      // into the page have to hold nevertheless.
      const base = document.createElement('base');
      base.href = '/elsewhere/';
      document.head.append(base);
      const svg = createSvgDocument();
      const [defs, path, use, shape] = ['defs', 'clipPath', 'use', 'rect'].map((type) => createElement(type));
      path.id = id;
      path.append(createElement('rect'));
      // The clip leaves 5 by 5 of a shape of 50 by 50. With a working reference the point at 2
      // hits the shape and the point at 20 misses it; a reference that is not found would leave
      // the shape whole, and both would hit.
      path.firstElementChild!.setAttribute('width', '5');
      path.firstElementChild!.setAttribute('height', '5');
      shape.setAttribute('width', '50');
      shape.setAttribute('height', '50');
      shape.setAttribute('clip-path', ToolkitUtils.getUrlById(id));
      defs.append(path);
      svg.append(defs, shape, use);
      document.body.append(svg);
      const { left, top } = shape.getBoundingClientRect();
      expect(document.elementFromPoint(left + 2, top + 2)).toBe(shape);
      expect(document.elementFromPoint(left + 20, top + 20)).not.toBe(shape);
      expect(ToolkitUtils.getUrlPathById('x')).toBe(`${document.URL.split('#')[0]}#x`);
      // Since the address leads into this very page, only the fragment is written.
      ToolkitUtils.setHref(use, ToolkitUtils.getUrlPathById('x'));
      expect(use.getAttribute('href')).toBe('#x');
      // The base would bend the relative addresses of later tests on the same page.
      base.remove();
    },
  );
});

describe('what a screen reader says', () => {
  // Each row gives the label, the processed text and the spoken one. Line breaks of three
  // spellings become semicolons, and tags for bold and italics vanish even when written as
  // entities. Other angle brackets stay as text: escaped in the processed form, resolved in the
  // spoken one.
  it.each([
    ['one\ntwo<br/>three&#92;nfour', 'one; two; three; four', 'one; two; three; four'],
    ['<b>bold</b> &#60;i&#62;text&lt;/i&gt;', 'bold text', 'bold text'],
    ['a < b & <u>c</u>', 'a &lt; b & &lt;u&gt;c&lt;/u&gt;', 'a < b & <u>c</u>'],
    ['R&amp;D', 'R&amp;D', 'R&D'],
  ])('of %j', (label, processed, spoken) => {
    expect(AriaUtils.processAriaLabel(label)).toBe(processed);
    expect(AriaUtils.toSpokenText(label)).toBe(spoken);
  });

  it('of a pattern with places', () => {
    // The places are filled in one pass, so a {1} that came in with a value stays as it is. The
    // number 0 is written and not taken for missing.
    expect(ResourceUtils.format('{0}: {1}', ['Load {1}', 0])).toBe('Load {1}: 0');
  });
});

describe('links', () => {
  it('open a window that can not reach back', () => {
    const opened = { opener: window, focus: vi.fn() };
    const open = vi.spyOn(window, 'open').mockReturnValue(opened as unknown as Window);
    ToolkitUtils.getLinkCallback('_blank', 'https://example.org/')!();
    expect(open).toHaveBeenCalledWith('https://example.org/', '_blank');
    // With its opener set to null, the new page has no handle on the window it came from.
    expect(opened.opener).toBeNull();
    expect(opened.focus).toHaveBeenCalledOnce();
    // A browser that blocks the window returns null from open, and the callback must cope with
    // that.
    open.mockReturnValue(null);
    expect(ToolkitUtils.getLinkCallback('_blank', '/refused')).not.toThrow();
  });

  it('never run a script from the data', () => {
    Logger.option('writer', { error: vi.fn() });
    const open = vi.spyOn(window, 'open');
    // A callback is still returned for such an address, but calling it opens nothing.
    ToolkitUtils.getLinkCallback('_blank', 'javascript:alert(1)')!();
    expect(open).not.toHaveBeenCalled();
    expect(ToolkitUtils.getLinkCallback(null, null)).toBeNull();
  });
});

describe('pictures', () => {
  it('come from an address or a style class', () => {
    const sheet = document.createElement('style');
    sheet.textContent = '.picture { background: url("data:image/gif;base64,R0lG") }';
    document.body.append(sheet);
    const context = makeContext();
    // A dot, a slash or a data scheme marks these as addresses, and they come back unchanged. A
    // bare word such as 'picture' is looked up as a style class.
    for (const url of ['a.png', '/a', 'data:image/png;base64,AAAA']) {
      expect(ToolkitUtils.getImageUrl(context, url)).toBe(url);
    }
    expect(ToolkitUtils.getImageUrl(context, 'picture')).toBe('data:image/gif;base64,R0lG');
    expect(ToolkitUtils.getImageUrl(context, 'unknown')).toBeUndefined();
    expect(ToolkitUtils.getImageUrl(context, null)).toBeNull();
    // Nothing used for the lookup may stay behind in the drawing.
    expect(context.getContainer().querySelector('span')).toBeNull();
  });

  it('of what is dragged show it where it stands', () => {
    const context = makeContext();
    const stage = context.getStage();
    const [box, line] = [new Rect(context, 10, 10, 30, 20), new Rect(context, 0, 0, 100, 0)];
    box.setSolidFill('red');
    box.setTranslate(50, 5);
    stage.addChild(box);
    stage.addChild(line);
    const { width, height, svg } = ToolkitUtils.getDragFeedback([box, line], stage);
    expect([width, height]).toEqual([104, 39]);
    document.body.append(svg);
    const [copy] = svg.querySelectorAll('rect');
    const [from, to] = [svg.getBoundingClientRect(), copy.getBoundingClientRect()];
    expect([to.left - from.left, to.top - from.top]).toEqual([62, 17]);
    // With nothing to drag there is still a picture, one pixel large.
    expect(ToolkitUtils.getDragFeedback(null)).toMatchObject({ width: 1, height: 1, svg: { id: 'dnd' } });
  });
});

describe('the environment', () => {
  it('reads in the direction of the component', () => {
    const context = makeContext();
    expect(Agent.isRightToLeft(context)).toBe(false);
    context.setReadingDirection('rtl');
    expect(Agent.isRightToLeft(context)).toBe(true);
  });

  it('gives events to older applications in the form of their library', () => {
    const context = makeContext();
    const transfer = new DataTransfer();
    const event = new BaseEvent(new DragEvent('drop', { dataTransfer: transfer }));
    const wrapped = ToolkitUtils.getEventForSyntax(context, event) as JQuery.Event & {
      dataTransfer: DataTransfer;
    };
    expect(wrapped.type).toBe('drop');
    // The transfer is reachable on the wrapper itself, not only through the original event.
    expect(wrapped.dataTransfer).toBe(transfer);
    // From here on the context counts as a custom element, whose applications get the native
    // event.
    context.isCustomElement = () => true;
    expect(ToolkitUtils.getEventForSyntax(context, event)).toBe(event.getNativeEvent());
  });
});
