/*
 * Puts a tree view into an otherwise nearly empty page and reads from it what a user would see.
 * addTree builds the page and returns at once, while showTree also waits until the tree is ready.
 * The finders search the page anew on each call, so they must be called again after a change.
 */
import type ko from 'knockout';
import { vi } from 'vitest';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import type { TreeViewProps } from 'zqs/zqtreeview';
import 'zqs/zqtreeview';
import { whenReady } from '../../../test/page';

/**
 * Without a name the template shows the id; without children the part is a leaf.
 */
export interface Part {
  id: string | number;
  name?: string;
  children?: Part[];
}

export type TreeElement = HTMLElementTagNameMap['zq-tree-view'];

const TEMPLATE = `<template slot="itemTemplate" data-zq-as="item">
  <zq-bind-text value="[[item.data.name ?? item.data.id]]"></zq-bind-text></template>`;

/** Two halls with two machines each, one of which has two sensors; and a yard. */
export const PLANT: Part[] = [
  {
    id: 'hall 1',
    children: [{ id: 'press', children: [{ id: 'heat' }, { id: 'force' }] }, { id: 'lathe' }],
  },
  { id: 'hall 2', children: [{ id: 'robot' }, { id: 'oven' }] },
  { id: 'yard' },
];

/**
 * Each call gives a new provider, so passing the same parts again still counts as other data.
 */
export function toTree(parts: Part[] | ko.ObservableArray<Part>) {
  return new ArrayTreeDataProvider<unknown, Part>(parts, { keyAttributes: 'id' });
}

/**
 * Replaces the whole body, and with it the tree of an earlier test. The options are set once the
 * element is in the page.
 */
export function addTree(properties: Partial<TreeViewProps> = {}, content = TEMPLATE): TreeElement {
  document.body.innerHTML = `<button>Before</button>
    <zq-tree-view style="max-height: 500px" data-zq-binding-provider="none">${content}</zq-tree-view>`;
  const tree = document.querySelector('zq-tree-view') as TreeElement;
  Object.assign(tree, properties);
  return tree;
}

/**
 * The default data step in for undefined only, so a test can pass null to have the tree made of
 * markup.
 */
export async function showTree(
  { data = toTree(PLANT), ...properties }: Partial<TreeViewProps> = {},
  content?: string,
): Promise<TreeElement> {
  const tree = addTree({ data, ...properties }, content);
  await whenReady();
  return tree;
}

export const open = (...keys: unknown[]) => new KeySetImpl(keys);

/** The texts of the items that can be seen, each moved in by its level. */
export function getTexts(tree: Element): string[] {
  return getItems(tree).map((item) => {
    // Levels count from 1, so an item on level 2 is moved in by two spaces.
    const depth = Number(item.getAttribute('aria-level')) - 1;
    return '  '.repeat(depth) + item.textContent?.trim();
  });
}

/** What has the role of an item, and its focus. */
export function getItems(tree: Element): HTMLElement[] {
  // Items can be in the page without being shown; these are left out.
  return [...tree.querySelectorAll<HTMLElement>('[role="treeitem"]')].filter((item) =>
    item.checkVisibility(),
  );
}

/**
 * Takes the first item whose whole text fits, and gives undefined, despite the cast, when there is
 * none.
 */
export function getItem(tree: Element, text: string): HTMLElement {
  return getItems(tree).find((item) => item.textContent?.trim() === text) as HTMLElement;
}

/**
 * Searches by key, so numeric ids must be passed as numbers.
 */
export function getIcon(tree: TreeElement, key: unknown): HTMLElement {
  return tree.getNodeBySubId({ subId: 'zq-treeview-disclosure', key }) as HTMLElement;
}

export function getBox(tree: TreeElement, key: unknown): HTMLElement {
  const content = tree.getNodeBySubId({ subId: 'zq-treeview-item', key }) as HTMLElement;
  return content.querySelector('.zq-treeview-selector') as HTMLElement;
}

/** Collects what is logged as an error, which would fail the reader otherwise. */
export function catchErrors() {
  // The other levels get mocks too, which keeps them quiet. Call this before the error is due.
  const error = vi.fn();
  Logger.option('writer', { error, warn: vi.fn(), info: vi.fn(), log: vi.fn() });
  return error;
}
