/*
 * Checks that SoundUtils plays its default beep through one audio context that it keeps, and how
 * playAudioFromURL settles. The context is kept both on SoundUtils and on window, so both are
 * cleared after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { SoundUtils } from 'zqs/zqsoundutils';

afterEach(() => {
  vi.unstubAllGlobals();
  SoundUtils._audioContext = undefined;
  window.audioContext = undefined;
});

it('beeps for a tenth of a second, each time with the same audio context', () => {
  // The clock stands at 0.5, so a beep of 0.1 seconds has to stop at 0.6.
  vi.spyOn(BaseAudioContext.prototype, 'currentTime', 'get').mockReturnValue(0.5);
  const stop = vi.spyOn(OscillatorNode.prototype, 'stop');
  SoundUtils.playDefaultNotificationSound();
  const context = SoundUtils._audioContext;
  SoundUtils.playDefaultNotificationSound();
  expect([SoundUtils._audioContext, window.audioContext]).toEqual([context, context]);
  expect(stop.mock.calls).toEqual([[0.6], [0.6]]);
});

it('tries only once where there is no sound', () => {
  let tries = 0;
  class NoAudioContext {
    constructor() {
      tries++;
      throw new Error('no sound device');
    }
  }
  vi.stubGlobal('AudioContext', NoAudioContext);
  for (let i = 0; i < 2; i++) {
    // The second call has to fail like the first, but without building a context again.
    expect(() => SoundUtils.playDefaultNotificationSound()).toThrow('Browser does not support WebAudio API');
  }
  expect(tries).toBe(1);
});

it('counts a sound as started where the browser does not tell', async () => {
  // Some old browsers return nothing from play instead of a promise. The same data is rejected in
  // the next test, so success here comes from the missing promise alone.
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockReturnValue(undefined as never);
  await expect(SoundUtils.playAudioFromURL('data:audio/wav;base64,AAAA')).resolves.toBeUndefined();
});

it('fails for an address that holds no sound', async () => {
  await expect(SoundUtils.playAudioFromURL('data:audio/wav;base64,AAAA')).rejects.toBeDefined();
});
