import { DomUtils } from 'zqs/zqdomutils';
import { Logger } from 'zqs/zqlogger';
import { SoundUtils } from 'zqs/zqsoundutils';

/** Plays the sound of a message. The message shows in any case. */
export async function playSound(sound: string): Promise<void> {
  try {
    if (sound === 'defaults') SoundUtils.playDefaultNotificationSound();
    else {
      const address = DomUtils.toMediaAddress(sound);
      if (address) await SoundUtils.playAudioFromURL(address);
    }
  } catch (error) {
    Logger.info('The sound of a message could not be played: %o', error);
  }
}
