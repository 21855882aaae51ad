import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import type { StepChange, TrainStep } from 'zqs/zqtrain';
import 'zqs/zqtrain';
import { bind, whenReady } from '../../../test/page';

async function show() {
  const steps: TrainStep[] = [
    { id: 'a', label: 'First' },
    { id: 'b', label: '<b>Second</b>' },
    { id: 'c', label: 'Third' },
    { id: 'd', label: 'Fourth', disabled: true },
  ];
  const step = ko.observable('b');
  await bind('<zq-train steps="[[steps]]" selected-step="{{step}}"></zq-train>', { steps, step });
  const train = document.querySelector('zq-train')!;
  const events: string[] = [];
  for (const type of ['zqBeforeDeselect', 'zqBeforeSelect', 'zqDeselect', 'zqSelect']) {
    train.addEventListener(type, (event) => {
      const { fromStep, toStep, optionMetadata } = (event as CustomEvent<StepChange>).detail;
      events.push(`${type} ${fromStep?.id}${toStep?.id} ${optionMetadata.writeback}`);
    });
  }
  const getLabels = () => [...train.querySelectorAll<HTMLElement>('.zq-train-label')];
  return { step, steps, train, events, getLabels };
}

it('fills the line up to the selected step', async () => {
  const { train, getLabels } = await show();
  expect(train.querySelectorAll('.zq-train-fill')).toHaveLength(2);
  expect(train.querySelectorAll('.zq-train-connector-before-selected-step')).toHaveLength(1);
  expect(train.querySelectorAll('.zq-train-step-individual-connector')).toHaveLength(3);
  expect(getLabels().map((label) => label.textContent)).toEqual([
    'First',
    '<b>Second</b>',
    'Third',
    'Fourth',
  ]);
});

it('moves by tap, key and page, and marks what it leaves', async () => {
  const { step, events, getLabels } = await show();
  await userEvent.click(getLabels()[2]);
  expect(step()).toBe('c');
  expect(getLabels()[1].className).toContain('zq-visited');
  expect(events).toEqual([
    'zqBeforeDeselect bc shouldWrite',
    'zqBeforeSelect bc shouldWrite',
    'zqDeselect bc shouldWrite',
    'zqSelect bc shouldWrite',
  ]);

  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Enter}');
  expect(step()).toBe('b');
  expect(document.activeElement).toBe(getLabels()[1]);

  events.length = 0;
  step('a');
  await whenReady();
  expect(events.at(-1)).toBe('zqSelect ba shouldNotWrite');
  await userEvent.click(getLabels()[3]);
  expect(step()).toBe('a');
});

it('stays when a listener objects', async () => {
  const { step, steps, train, events, getLabels } = await show();
  train.addEventListener('zqBeforeDeselect', (event) => event.preventDefault());
  await userEvent.click(getLabels()[0]);
  expect(step()).toBe('b');
  expect(events).toEqual(['zqBeforeDeselect ba shouldWrite']);
  expect(steps[1].visited).toBeUndefined();
});

it.each(['selected', 'selected-step'])(
  'tells the page of the first step that is chosen, by "%s"',
  async (name) => {
    const step = ko.observable();
    await bind(`<zq-train steps="[[steps]]" ${name}="{{step}}"></zq-train>`, {
      steps: [{ id: 'a', label: 'First' }],
      step,
    });
    await userEvent.click(document.querySelector('.zq-train-label')!);
    expect(step()).toBe('a');
  },
);

it('starts over when the page clears the step that the user has chosen', async () => {
  const step = ko.observable<string | null>(null);
  const main = await bind('<zq-train steps="[[steps]]" selected-step="{{step}}"></zq-train>', {
    steps: [{ id: 'a', label: 'First' }],
    step,
  });
  const label = main.querySelector('.zq-train-label')!;
  await userEvent.click(label);
  step(null);
  await whenReady();
  expect(main.querySelector('.zq-selected')).toBeNull();
  await userEvent.click(label);
  expect(step()).toBe('a');
});

it('brings the selected step into sight on a narrow screen', async () => {
  const steps = Array.from({ length: 9 }, (_, i) => ({ id: String(i), label: `Step ${i}` }));
  const step = ko.observable('8');
  const main = await bind(
    '<div style="width: 300px"><zq-train steps="[[steps]]" selected-step="{{step}}"></zq-train></div>',
    { steps, step },
  );
  const isInSight = (place: number) => {
    const [list, stop] = [main.querySelector('ol')!, main.querySelectorAll('li')[place]].map((element) =>
      element.getBoundingClientRect(),
    );
    return stop.left >= list.left - 1 && stop.right <= list.right + 1;
  };
  expect([isInSight(0), isInSight(8)]).toEqual([false, true]);
  step('0');
  await whenReady();
  expect([isInSight(0), isInSight(8)]).toEqual([true, false]);
});
