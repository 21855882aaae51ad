import { DomUtils } from 'zqs/zqdomutils';
import { Logger } from 'zqs/zqlogger';
import { SoundUtils } from 'zqs/zqsoundutils';

/** What an application may name as a picture or a sound. */
const MEDIA = ['http:', 'https:', 'data:', 'blob:'];

/** The address, unless it leads to something that must not be loaded. */
export function toMediaAddress(address: string): string | undefined {
  try {
    DomUtils.validateURL(address, MEDIA);
    return address;
  } catch (error) {
    Logger.error('A message names an address that is not allowed: %o', error);
    return undefined;
  }
}

/** Plays the sound of a message. The message shows in any case. */
export async function playSound(sound: string): Promise<void> {
  try {
    if (sound === 'defaults') SoundUtils.playDefaultNotificationSound();
    else {
      const address = toMediaAddress(sound);
      if (address) await SoundUtils.playAudioFromURL(address);
    }
  } catch (error) {
    Logger.info('The sound of a message could not be played: %o', error);
  }
}
