import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import ChildMutationObserver from 'zqs/zqchildmutationobserver';
import 'zqs/zqcollapsible';
import { Components } from 'zqs/zqcomponentcore';
import 'zqs/zqdialog';
import 'zqs/zqpopup';
import { bind, whenReady } from '../../test/page';
import { registerTestElement } from './test-element';

describe('deferred content', () => {
  it('is made and bound when the part of the page that holds it is first shown', async () => {
    const name = vi.fn(() => 'P1');
    document.body.innerHTML = `<div><p><zq-defer><b><zq-bind-text value="[[name()]]"></zq-bind-text></b></zq-defer></p></div>`;
    const [outer, inner] = document.querySelectorAll('div, p');
    const defer = document.querySelector('zq-defer') as Element;
    for (const part of [outer, inner]) Components.subtreeHidden(part);
    ko.applyBindings({ name }, outer);
    expect(defer.childNodes).toHaveLength(0);
    Components.subtreeShown(outer);
    await Promise.resolve();
    expect(name).not.toHaveBeenCalled();
    Components.subtreeShown(inner);
    await Promise.resolve();
    expect(defer.textContent).toBe('P1');
  });

  it.each([
    ['zq-collapsible', (element: Element) => Object.assign(element, { expanded: true })],
    ['zq-dialog', (element: Element) => (element as HTMLElementTagNameMap['zq-dialog']).open()],
    ['zq-popup', (element: Element) => (element as HTMLElementTagNameMap['zq-popup']).open(document.body)],
  ])('waits until its %s opens', async (tag, open) => {
    await bind(`<${tag}><zq-defer><zq-bind-text value="[[name]]"></zq-bind-text></zq-defer></${tag}>`, {
      name: 'P1',
    });
    const defer = document.querySelector('zq-defer') as Element;
    expect(defer.textContent).toBe('');
    open(document.querySelector(tag) as Element);
    await whenReady();
    expect(defer.textContent).toBe('P1');
  });

  it('is there at once where the page is visible', () => {
    document.body.innerHTML = '<p><zq-defer><zq-bind-text value="[[name]]"></zq-bind-text></zq-defer></p>';
    const paragraph = document.querySelector('p') as Element;
    ko.applyBindings({ name: 'P1' }, paragraph);
    expect(paragraph.textContent).toBe('P1');
  });
});

it('a child observer reports toolkit elements that come and go, and none that only move', async () => {
  registerTestElement('zq-test-list-item', {});
  const list = document.createElement('div');
  list.innerHTML = '<zq-test-list-item></zq-test-list-item><zq-test-list-item></zq-test-list-item>';
  const [first, second] = list.children;
  const callback = vi.fn();
  const observer = new ChildMutationObserver(list, callback);
  observer.observe();
  const third = document.createElement('zq-test-list-item');
  list.append(first, third, 'text', document.createElement('p'));
  second.remove();
  await Promise.resolve();
  expect(callback.mock.calls).toEqual([[{ added: [third], removed: [second] }]]);
  observer.disconnect();
  list.replaceChildren();
  await Promise.resolve();
  expect(callback).toHaveBeenCalledOnce();
});
