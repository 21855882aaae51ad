import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqbutton2';
import { bind, whenReady } from '../../../test/page';

let button: HTMLElementTagNameMap['zq-button-2'];

beforeEach(async () => {
  await bind(`<zq-button-2 display="icons">Save
    <i slot="startIcon"></i>
    <zq-option slot="contextMenu" value="as">Save as</zq-option>
  </zq-button-2>`);
  button = document.querySelector('zq-button-2')!;
});

it('says what its icon does, also when its text changes', async () => {
  const inner = button.querySelector('button')!;
  expect(inner.title).toBe('Save');
  const text = [...button.querySelector('.zq-button-text')!.childNodes].find((node) =>
    node.textContent?.trim(),
  );
  text!.textContent = 'Store';
  await vi.waitFor(() => expect(inner.title).toBe('Store'));
  expect(button.className).toContain('zq-button-icon-only');
});

it('opens its context menu by key, and is itself again afterwards', async () => {
  const listener = vi.fn();
  document.body.addEventListener('zqAction', listener, { once: true });
  button.querySelector('button')!.focus();
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await vi.waitFor(() => expect(document.querySelector('.zq-menu-open')).not.toBeNull());
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await whenReady();
  expect(listener).toHaveBeenCalledOnce();
  expect(document.querySelector('zq-menu')).toBeNull();
  button.disabled = true;
  await whenReady();
  expect(button.classList).toContain('zq-disabled');
  expect(button.classList).not.toContain('zq-default');
});
