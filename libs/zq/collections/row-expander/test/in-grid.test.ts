import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqdatagrid';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import type { ExpanderContext } from 'zqs/zqrowexpander';
import 'zqs/zqrowexpander';
import { whenReady } from '../../../test/page';

it('opens the rows of a data grid by the keys of its current cell', async () => {
  const plant = [
    { id: 'hall', children: [{ id: 'press' }, { id: 'oven' }] },
    { id: 'yard', children: [{ id: 'crane' }] },
  ];
  const view = new FlattenedTreeDataProviderView(new ArrayTreeDataProvider(plant, { keyAttributes: 'id' }));
  const grid = document.createElement('zq-data-grid');
  grid.dataset.zqBindingProvider = 'none';
  grid.style.cssText = 'width: 400px; height: 300px';
  const renderer = (context: object) => {
    const insert = document.createElement('zq-row-expander');
    insert.context = context as ExpanderContext;
    return { insert };
  };
  Object.assign(grid, {
    data: new RowDataGridProvider(view, { columns: { databody: ['id'] } }),
    cell: { renderer },
  });
  document.body.append(grid);
  await whenReady();
  const getStates = () =>
    [...grid.querySelectorAll('zq-row-expander a')].map((icon) => icon.getAttribute('aria-expanded'));
  expect(getStates()).toEqual(['false', 'false']);
  await userEvent.click(grid.querySelectorAll('.zq-datagrid-cell')[1]);
  await userEvent.keyboard('{Control>}{ArrowRight}{/Control}');
  await whenReady();
  expect(getStates()).toEqual(['false', 'true', null]);
  await userEvent.keyboard('{Control>}{ArrowLeft}{/Control}');
  await whenReady();
  expect(getStates()).toEqual(['false', 'false']);
});
