/*
 * Applies the DOM helpers to live elements and checks both their results and the state of the page
 * afterwards. Most cases write the markup they need into the body, look elements up with find and
 * then call the helper. The touch cases call stopTime first and move the clock by hand, because
 * their answers depend on how many milliseconds have passed since the last touch.
 */
import { describe, expect, it, vi } from 'vitest';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { stopTime } from '../../test/page';

/**
 * The cast hides that nothing may match; the result is then null, which the unwrapping case tests
 * for.
 */
function find(selector: string): HTMLElement {
  return document.querySelector(selector) as HTMLElement;
}

// The extra empty paragraph in the third row comes from the HTML parser: a form start tag closes
// the open paragraph, and the end tag left over makes a new one. In the last row, the parser for
// addresses ignores the line break and the leading space, so a check of the raw text would miss
// both schemes.
it.each([
  [
    'keeps plain formatting',
    '<p class="note">Press <b>Stop</b><br>first</p>',
    '<p class="note">Press <b>Stop</b><br>first</p>',
  ],
  [
    'drops scripts, handlers and styles',
    '<b onclick="x()" style="color: red">a</b><script>x()</script><img src="x" onerror="x()">',
    '<b>a</b>',
  ],
  [
    'drops what is nested in illegal elements',
    '<p>a<form><b>b</b></form></p><svg><a href="x">c</a></svg>',
    '<p>a</p><p></p>',
  ],
  [
    'lets links through',
    '<a href="https://plant.example/?a=1">a</a>',
    '<a href="https://plant.example/?a=1">a</a>',
  ],
  ['drops comments, which can hold bindings', 'a<!-- ko text: steal() --><b><!-- b --></b>', 'a<b></b>'],
  ['keeps relative links', '<a href="help.html#stop">a</a>', '<a href="help.html#stop">a</a>'],
  [
    'drops addresses that run code',
    '<a href="java\nscript:x()">a</a><a href=" data:text/html,b">b</a>',
    '<a>a</a><a>b</a>',
  ],
])('cleans markup: %s', (_, markup, cleaned) => {
  expect(DomUtils.cleanHtml(markup).innerHTML).toBe(cleaned);
});

it('cleans markup before anything in it can load or run', async () => {
  const ran = vi.fn();
  // Inline handlers look names up in the global scope, so the spy has to be on window to be
  // reachable from the markup.
  Object.assign(window, { ran });
  DomUtils.cleanHtml('<img src="data:," onerror="ran()"><video src="data:," onerror="ran()"></video>');
  // What could run would have done so before this one, which comes last.
  const last = new Image();
  last.src = 'data:,';
  await new Promise((resolve) => last.addEventListener('error', resolve));
  expect(ran).not.toHaveBeenCalled();
  Reflect.deleteProperty(window, 'ran');
});

it('accepts links of allowed protocols and relative ones', () => {
  // The list covers a protocol in capitals, paths, a fragment, an address that takes the protocol
  // of the page, and an empty one, which resolves to the page itself.
  for (const link of ['http://a.example', 'HTTPS://a.example', 'help.html', '#top', '//a.example/b', '']) {
    expect(() => DomUtils.validateURL(link)).not.toThrow();
  }
  // The message has the protocol in lower case, so the check works on the normalised form and not
  // on the text as given.
  expect(() => DomUtils.validateURL('FTP://a.example')).toThrow('ftp: is not a valid URL protocol');
  expect(() => DomUtils.validateURL('mailto:a@b.example', ['mailto:'])).not.toThrow();
});

it('gives only addresses that pictures and sounds may have, and logs the others', () => {
  const log = vi.spyOn(Logger, 'error').mockReturnValue();
  for (const address of [
    'bell.mp3',
    'https://a.example/b.png',
    'data:image/gif,',
    'blob:https://a.example/1',
  ]) {
    expect(DomUtils.toMediaAddress(address)).toBe(address);
  }
  // An empty address means that there is nothing to load. It gives undefined like a refused one,
  // but is not logged.
  expect(DomUtils.toMediaAddress('')).toBeUndefined();
  expect(log).not.toHaveBeenCalled();
  // These fail in three ways: a script scheme split by a line break, a protocol that isn't
  // allowed, and text that doesn't parse as an address. Each is logged once and none throws.
  for (const address of ['java\nscript:x()', 'file:///etc/hosts', 'http://[']) {
    expect(DomUtils.toMediaAddress(address)).toBeUndefined();
  }
  expect(log).toHaveBeenCalledTimes(3);
});

// The whole number is cut off, not rounded, so 12.7 gives 12. Text without a leading number and a
// missing value both count as 0.
it.each([
  ['12px', 12, 12],
  ['12.7px', 12.7, 12],
  [12.7, 12.7, 12],
  ['auto', 0, 0],
  ['', 0, 0],
  [undefined, 0, 0],
])('reads the length %s', (length, pixels, wholePixels) => {
  expect(DomUtils.getCSSLengthAsFloat(length)).toBe(pixels);
  expect(DomUtils.getCSSLengthAsInt(length)).toBe(wholePixels);
});

// Text without a unit is read as milliseconds, but a foreign unit gives 0, so '12px' must not pass
// as 12. A point needs a digit after it, which rules out '1.s'. A fraction survives in text, as in
// 12.5, while the number 200.9 is cut to 200.
it.each([
  ['300ms', 300],
  ['0.3s', 300],
  ['.5s', 500],
  ['12.5ms', 12.5],
  [200.9, 200],
  [' 200 ', 200],
  ['+1e3ms', 1000],
  ['12px', 0],
  ['1.s', 0],
  ['abc', 0],
  ['', 0],
  [undefined, 0],
])('reads the time %s', (time, milliseconds) => {
  expect(DomUtils.getCSSTimeUnitAsMillis(time)).toBe(milliseconds);
});

describe('ancestry', () => {
  it('includes the element itself only where the name says so', () => {
    document.body.innerHTML = '<p><b></b></p>';
    const [outer, inner] = [find('p'), find('b')];
    expect(DomUtils.isAncestor(outer, inner)).toBe(true);
    expect(DomUtils.isAncestor(inner, inner)).toBe(false);
    expect(DomUtils.isAncestorOrSelf(inner, inner)).toBe(true);
    expect(DomUtils.isLogicalAncestorOrSelf(inner, inner)).toBe(true);
    expect(DomUtils.isLogicalAncestorOrSelf(inner, outer)).toBe(false);
  });

  it('leads from an open popup to its launcher', () => {
    document.body.innerHTML = '<section><button></button></section><aside><ul><li></li></ul></aside>';
    const [home, layer, item] = ['section', 'aside', 'li'].map(find);
    // From here the way up from the list item runs through the list to the button and on to the
    // section. The aside, which really contains the list, is no longer on it.
    DomUtils.setLogicalParent($('ul'), $('button'));
    expect(DomUtils.getLogicalParent($('ul'))?.[0]).toBe(find('button'));
    expect(DomUtils.isLogicalAncestorOrSelf(home, item)).toBe(true);
    expect(DomUtils.isLogicalAncestorOrSelf(layer, item)).toBe(false);
    // The list item lies inside the list, so following this link would go round in a circle. It is
    // disregarded, and the real parents count again.
    DomUtils.setLogicalParent($('ul'), $('li'));
    expect(DomUtils.isLogicalAncestorOrSelf(home, item)).toBe(false);
    expect(DomUtils.isLogicalAncestorOrSelf(layer, item)).toBe(true);
    // Leaving out the second argument removes the link.
    DomUtils.setLogicalParent($('ul'));
    expect(DomUtils.isLogicalAncestorOrSelf(home, item)).toBe(false);
    expect(DomUtils.isLogicalAncestorOrSelf(layer, item)).toBe(true);
  });
});

// Browsers can hold back mouse events from disabled controls, so the helper has to get the event
// through and leave the control disabled afterwards.
it('dispatches events on disabled elements, which stay disabled', () => {
  const button = document.createElement('button');
  button.disabled = true;
  const heard = vi.fn();
  button.addEventListener('click', heard);
  DomUtils.dispatchEvent(button, new MouseEvent('click'));
  expect(heard).toHaveBeenCalledOnce();
  expect(button.disabled).toBe(true);
});

it('takes wrappers away, but leaves an element alone that the binding library is removing', () => {
  document.body.innerHTML = '<p><i></i><b></b></p><section><div><u></u></div><s></s></section>';
  // While this mark is on the element, unwrap leaves its parent in place; calling the same method
  // without an argument lifts the mark.
  DomUtils.setInBindingCleanExternal(find('b'));
  DomUtils.unwrap($('b'));
  expect(find('p')).not.toBeNull();
  DomUtils.setInBindingCleanExternal();
  DomUtils.unwrap($('b'));
  // The second argument names the outermost wrapper to go. Everything in the section except the
  // kept element goes with it, including the sibling beside the inner wrapper.
  DomUtils.unwrap($('u'), $('section'));
  expect(document.body.innerHTML).toBe('<i></i><b></b><u></u>');
});

it('scrolls to a distance from the start edge in both reading directions', () => {
  document.body.innerHTML = '<div style="width: 50px; overflow: auto"><p style="width: 500px">wide</p></div>';
  DomUtils.setScrollLeft(find('div'), 30);
  expect(find('div').scrollLeft).toBe(30);
  document.documentElement.dir = 'rtl';
  expect(DomUtils.getReadingDirection()).toBe('rtl');
  DomUtils.setScrollLeft(find('div'), 30);
  // In right-to-left text, scrollLeft is 0 at the right edge and falls below zero towards the
  // left, so 30 from the start is -30.
  expect(find('div').scrollLeft).toBe(-30);
});

describe('after a touch', () => {
  it('mouse events are taken for made up as long as browsers send such', () => {
    stopTime();
    const [move, press] = [new MouseEvent('mousemove'), new TouchEvent('touchstart')];
    expect(DomUtils.isCompatibilityMouseEvent(move)).toBe(false);
    document.body.dispatchEvent(press);
    // A touch start counts as recent for less than 800 ms and a touch end for less than 500 ms, so
    // each limit is tested one millisecond before and exactly on it.
    vi.advanceTimersByTime(799);
    expect(DomUtils.recentTouchStart()).toBe(true);
    expect(DomUtils.isCompatibilityMouseEvent(move)).toBe(true);
    // A touch event is never taken for a made-up mouse event, however recent the touch.
    expect(DomUtils.isCompatibilityMouseEvent(press)).toBe(false);
    vi.advanceTimersByTime(1);
    expect(DomUtils.recentTouchStart()).toBe(false);
    expect(DomUtils.isCompatibilityMouseEvent(move)).toBe(false);
    document.body.dispatchEvent(new TouchEvent('touchend'));
    vi.advanceTimersByTime(499);
    expect(DomUtils.isCompatibilityMouseEvent(move)).toBe(true);
    vi.advanceTimersByTime(1);
    expect(DomUtils.recentTouchEnd()).toBe(false);
    expect(DomUtils.isCompatibilityMouseEvent(move)).toBe(false);
  });

  it('mouse events are taken for made up, also when what was touched has gone', () => {
    stopTime();
    const touched = document.createElement('p');
    document.body.append(touched);
    touched.dispatchEvent(new TouchEvent('touchstart', { bubbles: true }));
    vi.advanceTimersByTime(1000);
    touched.remove();
    // The end of a touch goes to the element where it began, even if that has left the page. From
    // there it can't bubble up to the document, so listening only there would miss it.
    touched.dispatchEvent(new TouchEvent('touchend', { bubbles: true }));
    expect(DomUtils.recentTouchEnd()).toBe(true);
  });

  it('mouse events are taken for made up, however late a busy page hears of them', () => {
    stopTime();
    document.body.dispatchEvent(new TouchEvent('touchend'));
    // The time stamp is read at once and handed over 2000 ms later, well past the 500 ms. What
    // counts is when the event arose, not when it is handled.
    const { type, timeStamp } = new MouseEvent('mousedown');
    vi.advanceTimersByTime(2000);
    expect(DomUtils.isCompatibilityMouseEvent({ type, timeStamp })).toBe(true);
  });
});
