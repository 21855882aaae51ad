import { DomUtils } from 'zqs/zqdomutils';
import { Logger } from 'zqs/zqlogger';
import { SoundUtils } from 'zqs/zqsoundutils';

/** Plays the sound of a message: "none", "default" for a beep, or an address. The message shows in any case. */
export async function playSound(sound: string): Promise<void> {
  if (sound === 'none') return;
  if (sound === 'default') {
    try {
      SoundUtils.playDefaultNotificationSound();
    } catch (error) {
      Logger.warn(`Failed to play the default sound. ${error}.`);
    }
    return;
  }
  const address = DomUtils.toMediaAddress(sound);
  try {
    if (address) await SoundUtils.playAudioFromURL(address);
  } catch (error) {
    Logger.warn(`Failed to play the audio from the url ${sound}. ${error}.`);
  }
}
