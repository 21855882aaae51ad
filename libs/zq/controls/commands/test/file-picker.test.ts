/*
 * Tests the check of file types by itself, then the picker around it. The first tests call
 * _acceptFile and _validateTypes directly. The others bind a picker whose three events all go to
 * one shared mock, then read from its calls which events came and in what order. Files are handed
 * over by method or by made-up drag events, so no file dialog is needed.
 */
import { describe, expect, it, vi } from 'vitest';
import 'zqs/zqbindings';
import { _acceptFile, _validateTypes } from 'zqs/zqfilechoice';
import 'zqs/zqfilepicker';
import { bind } from '../../../test/page';

/**
 * The type is empty by default, as it is in browsers for a file whose type they do not know.
 */
const file = (name: string, type = '') => new File([''], name, { type });

// A blank entry lets everything through, and the case of an extension does not count.
it.each([
  [[' '], 'a.bin', '', true],
  [['.PDF'], 'report.pdf', '', true],
  [['image/*'], 'a.png', 'image/png', true],
  [['image/*'], 'a.pdf', 'application/pdf', false],
  [['text/*'], 'a.txt', 'text/plain', false],
  [['.txt', 'image/*'], 'notes.txt', '', true],
  // The first type refuses a file that has none.
  [['image/*', '.txt'], 'notes.txt', '', false],
])('a list of %j and the file %s of type "%s": %s', (accept, name, type, isAccepted) => {
  expect(_acceptFile(accept, file(name, type))).toBe(isAccepted);
});

it('tests every file, also a second one of the same type', () => {
  const files = [file('a.jpg', 'image/jpeg'), file('b.jpeg', 'image/jpeg'), file('archive.tar.gz')];
  // Here a.jpg passes, while b.jpeg is refused in spite of the same type, since its name ends
  // otherwise. It is reported by its type; the archive has none and is reported by its last
  // extension.
  expect(_validateTypes(['.jpg'], files, { unknownType: () => 'unknown' }).rejected).toEqual([
    'image/jpeg',
    '.gz',
  ]);
});

describe('the element', () => {
  const events = vi.fn();
  const listeners = ['zq-before-select', 'zq-select', 'zq-invalid-select'];

  async function make(attributes: string, handle = events) {
    // Clearing forgets the calls but keeps an implementation, so a test can set one before it
    // calls this.
    events.mockClear();
    const on = listeners.map((type) => `on-${type}="[[handle]]"`).join(' ');
    const main = await bind(`<zq-file-picker ${attributes} ${on}></zq-file-picker>`, { handle });
    return main.firstElementChild as HTMLElementTagNameMap['zq-file-picker'];
  }

  // Binds the picker and the data first, so that all drag events of a test carry the same
  // DataTransfer.
  const makeDrag = (picker: Element, dataTransfer: DataTransfer) => (type: string) =>
    picker
      .querySelector('.zq-filepicker-dropzone')!
      .dispatchEvent(new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true }));

  const getTypes = () => events.mock.calls.map(([event]) => event.type);

  it('asks the page before it hands over chosen files, and tells of those that it refuses', async () => {
    const picker = await make(`accept="[[['.pdf']]]"`);
    await picker._doSelectHelper([file('a.pdf')]);
    await vi.waitFor(() => expect(getTypes()).toEqual(['zqBeforeSelect', 'zqSelect']));
    expect(events.mock.lastCall![0].detail.files.item(0).name).toBe('a.pdf');
    await picker._doSelectHelper([file('a.txt', 'text/plain')]);
    await vi.waitFor(() => expect(getTypes().at(-1)).toBe('zqInvalidSelect'));
    expect(events.mock.lastCall![0].detail.messages[0].summary).toContain('text/plain');
  });

  it('lets the page refuse files, at once or later', async () => {
    const refuse = events.mockImplementation((event) => {
      // The page answers through a promise, and what it rejects with becomes the messages of
      // zqInvalidSelect.
      if (event.type === 'zqBeforeSelect') event.detail.accept(Promise.reject(['too large']));
    });
    const picker = await make('', refuse);
    await picker._doSelectHelper([file('a.pdf')]);
    await vi.waitFor(() => expect(getTypes()).toEqual(['zqBeforeSelect', 'zqInvalidSelect']));
    expect(events.mock.lastCall![0].detail.messages).toEqual(['too large']);
    // Also removes the implementation, which would otherwise refuse files in later tests.
    events.mockReset();
  });

  it('judges a drag once as it enters, and drops nothing of one that it refused', async () => {
    const picker = await make('selection-mode="single"');
    const dropZone = picker.querySelector('.zq-filepicker-dropzone')!;
    const dataTransfer = new DataTransfer();
    // Two files are one too many for single selection.
    for (const name of ['a', 'b']) dataTransfer.items.add(file(name));
    const drag = makeDrag(picker, dataTransfer);
    drag('dragover');
    // The second dragover must not judge again: one zqInvalidSelect is all that may have come by
    // the end.
    drag('dragover');
    await vi.waitFor(() => expect(dropZone.classList).toContain('zq-invalid-drop'));
    drag('drop');
    await vi.waitFor(() => expect(dropZone.classList).not.toContain('zq-invalid-drop'));
    expect(getTypes()).toEqual(['zqInvalidSelect']);
    await events.mock.lastCall![0].detail.until;
  });

  it('tells nothing of a text that is dropped', async () => {
    const dataTransfer = new DataTransfer();
    dataTransfer.setData('text/plain', 'Press');
    const drag = makeDrag(await make(''), dataTransfer);
    drag('dragover');
    drag('drop');
    // Lets promise callbacks already waiting run before the check that nothing was raised.
    await Promise.resolve();
    expect(events).not.toHaveBeenCalled();
  });
});
