const BEEP_SECONDS = 0.1;

declare global {
  interface Window {
    /** The page's one audio context. Browsers allow only a few. */
    audioContext?: AudioContext;
  }
}

/** Plays short sound cues. */
export class SoundUtils {
  /** The page's one audio context: absent until the first beep, null where there can be none. */
  static _audioContext?: AudioContext | null;

  /** Throws where the browser can't make sounds. */
  static playDefaultNotificationSound(): void {
    const context = SoundUtils._getAudioContext();
    // A context from before the user's first touch is silent until it is told to go on.
    if (context.state === 'suspended') context.resume();
    const oscillator = context.createOscillator();
    oscillator.connect(context.destination);
    oscillator.start(0);
    oscillator.stop(context.currentTime + BEEP_SECONDS);
  }

  /** Resolves once the sound has started. */
  static playAudioFromURL(url: string): Promise<void> {
    return new Promise((resolve, reject) => {
      const audio = new Audio(url);
      audio.addEventListener('error', reject);
      // Some web views give no promise. They have started then.
      Promise.resolve(audio.play()).then(resolve, reject);
    });
  }

  static _getAudioContext(): AudioContext {
    if (SoundUtils._audioContext === undefined) {
      try {
        window.audioContext ??= new AudioContext();
        SoundUtils._audioContext = window.audioContext;
      } catch {
        SoundUtils._audioContext = null;
      }
    }
    if (!SoundUtils._audioContext) throw new Error('Browser does not support WebAudio API');
    return SoundUtils._audioContext;
  }
}
