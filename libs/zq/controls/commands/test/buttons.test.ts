import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqtoolbar';
import { bind, whenReady } from '../../../test/page';

it('raises zqAction for pointer and keys, and never while disabled', async () => {
  const act = vi.fn();
  const isDisabled = ko.observable(false);
  await bind('<zq-button label="Save" disabled="[[isDisabled]]" on-zq-action="[[act]]"></zq-button>', {
    act,
    isDisabled,
  });
  const button = document.querySelector('zq-button')!;
  await userEvent.click(button);
  await userEvent.keyboard('{Enter} ');
  expect(act).toHaveBeenCalledTimes(3);
  isDisabled(true);
  await whenReady();
  button.querySelector('button')!.click();
  expect(act).toHaveBeenCalledTimes(3);
  expect(button.classList).toContain('zq-disabled');
});

it('shows text and icons as its display says, and names an icon by its text', async () => {
  await bind('<zq-button label="Add" display="icons"><i slot="startIcon"></i></zq-button>', {});
  const button = document.querySelector('zq-button')!;
  const getLook = () => [...button.classList].find((name) => /^zq-button-(text|icon)/.test(name));
  expect([getLook(), button.querySelector('button')!.title]).toEqual(['zq-button-icon-only', 'Add']);
  button.label = 'Insert';
  expect(button.querySelector('button')!.title).toBe('Insert');
  button.display = 'all';
  expect([getLook(), button.querySelector('button')!.title]).toEqual(['zq-button-text-icon-start', '']);
});

it('keeps the value of a set in step with the page, the user and options that come and go', async () => {
  const shifts = ko.observableArray(['early', 'late']);
  const shift = ko.observable<unknown>('late');
  const days = ko.observable<unknown>(['mo']);
  await bind(
    `<zq-buttonset-one value="{{shift}}"><zq-bind-for-each data="[[shifts]]"><template data-zq-as="row">
       <zq-option value="[[row.data]]"><zq-bind-text value="[[row.data]]"></zq-bind-text></zq-option>
     </template></zq-bind-for-each></zq-buttonset-one>
     <zq-buttonset-many value="{{days}}">
       <zq-option value="su">Su</zq-option><zq-option value="mo">Mo</zq-option>
     </zq-buttonset-many>`,
    { shifts, shift, days },
  );
  const getChosen = () =>
    [...document.querySelectorAll('zq-buttonset-one .zq-selected')].map((button) => button.textContent);
  expect(getChosen()).toEqual(['late']);
  shifts.shift();
  shifts.unshift('night');
  await vi.waitFor(() => expect(document.querySelectorAll('zq-buttonset-one input')).toHaveLength(2));
  await userEvent.click(document.querySelector('zq-buttonset-one label')!);
  expect([shift(), getChosen()]).toEqual(['night', ['night']]);
  await userEvent.click(document.querySelector('zq-buttonset-many label')!);
  expect(days()).toEqual(['su', 'mo']);
});

it('puts one button of a toolbar into the tab order and moves by arrows past what is disabled', async () => {
  await bind(
    `<zq-toolbar chroming="full">
       <zq-button label="a"></zq-button><zq-button label="b" disabled="true"></zq-button>
       <zq-buttonset-one value="d"><zq-option value="c">c</zq-option><zq-option value="d">d</zq-option></zq-buttonset-one>
       <zq-button label="e" chroming="solid"></zq-button>
     </zq-toolbar>`,
    {},
  );
  const stops = [...document.querySelectorAll<HTMLElement>('zq-toolbar :is(button, input)')];
  const getStops = () => stops.flatMap(({ tabIndex }, i) => (tabIndex === 0 ? ['abcde'[i]] : []));
  expect(getStops()).toEqual(['a']);
  stops[0].focus();
  await userEvent.keyboard('{ArrowRight}');
  expect([getStops(), document.activeElement === stops[3]]).toEqual([['d'], true]);
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  expect(getStops()).toEqual(['a']);

  const toolbar = document.querySelector('zq-toolbar')!;
  const getChromings = () => [...document.querySelectorAll('zq-button')].map(({ chroming }) => chroming);
  expect(getChromings()).toEqual(['full', 'full', 'solid']);
  toolbar.chroming = 'half';
  expect(getChromings()).toEqual(['half', 'half', 'solid']);
});
