/*
 * Puts a list view into an otherwise empty page for the tests and reads its items back. Rows get
 * fixed heights, so that scroll positions can be worked out, and items are found by the `key`
 * property on their elements.
 */
import 'zqs/zqbindings';
import 'zqs/zqlistview';
import type { ListViewProps } from 'zqs/zqlistview';
import { whenReady } from '../../../test/page';

export { addFilter, catchErrors, listen, whenScrolled } from '../../test/collection-page';

export interface Row {
  id: number | string;
  name?: string;
}

export type ListElement = HTMLElementTagNameMap['zq-list-view'];

const TEMPLATE = `<template slot="itemTemplate" data-zq-as="item"><p>
  <zq-bind-text value="[[item.data.name]]"></zq-bind-text></p></template>`;

/**
 * The ids equal the indexes from 0, so two calls give the same keys in different objects.
 */
export function makeRows(count: number): Row[] {
  return Array.from({ length: count }, (_, id) => ({ id, name: `row ${id}` }));
}

/** Puts a list into the page, 200 pixels high, with rows of 20 pixels. */
export function addList(properties: Partial<ListViewProps>, content = TEMPLATE): ListElement {
  // Replaces the whole body, and with it an earlier list. Nested `ul` elements are left out of the
  // fixed height, so that groups can grow with their items.
  document.body.innerHTML = `<style>
    zq-list-view { height: 200px } zq-list-view li > :not(ul) { height: 20px; min-height: 0; padding: 0; overflow: hidden }
    zq-list-view li { border: none; } zq-list-view p { margin: 0 }
  </style><zq-list-view data-zq-binding-provider="none">${content}</zq-list-view>`;
  const list = document.querySelector('zq-list-view') as ListElement;
  Object.assign(list, properties);
  return list;
}

export async function showList(properties: Partial<ListViewProps>, content?: string): Promise<ListElement> {
  const list = addList(properties, content);
  await whenReady();
  return list;
}

export function getItems(list: Element): HTMLElement[] {
  return [...list.querySelectorAll<HTMLElement>('.zq-listview-item-element')];
}

export function getKeys(list: Element): unknown[] {
  return getItems(list).map((item) => (item as HTMLElement & { key: unknown }).key);
}

/**
 * Compares keys strictly, so 4 does not find `'4'`. For a key that is not rendered the result is
 * undefined, despite the declared type.
 */
export function getItem(list: Element, key: unknown): HTMLElement {
  return getItems(list)[getKeys(list).indexOf(key)];
}
