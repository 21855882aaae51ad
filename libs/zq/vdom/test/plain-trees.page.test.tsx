/** What the toolkit does to virtual trees holds for the whole page, and so does the library's "compat" module. */
import { type ComponentChildren, render } from 'preact';
import { useState } from 'preact/hooks';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqinputtext';
import { whenReady } from '../../test/page';

function show(content: ComponentChildren): Element {
  render(content, document.body);
  return document.body.firstElementChild as Element;
}

it('shows a field where nothing else has been loaded', async () => {
  const field = show(<zq-input-text value="Press" class="wide" />);
  await whenReady();
  expect(field.querySelector('input')?.value).toBe('Press');
  // The classes of the component stay.
  show(<zq-input-text class="narrow" />);
  expect(field.matches('.zq-complete.narrow:not(.wide)')).toBe(true);
});

it('keeps classes, and tells of an entry at its end, also with the library\'s "compat" module', async () => {
  await import('preact/compat');
  expect(show(<zq-input-text class="high" />).matches('.high')).toBe(true);
  expect(show(<zq-input-text className="low" />).matches('.low:not(.high)')).toBe(true);

  const { TextArea } = await import('@kestavo/kestavotorvik-vdom/UNSAFE_TextArea');
  const commit = vi.fn();
  function Name() {
    const [name, setName] = useState('');
    const take = ({ value = '' }) => setName(value);
    return <TextArea label="Name" value={name} onInput={take} onCommit={commit} />;
  }
  const field = show(<Name />);
  await userEvent.type(field.querySelector('textarea')!, 'Zoe');
  expect(commit).not.toHaveBeenCalled();
  await userEvent.tab();
  expect(commit.mock.calls).toEqual([[{ value: 'Zoe' }]]);
});
