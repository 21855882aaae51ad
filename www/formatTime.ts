import dayjs from 'dayjs';
import config from './config';

/** A time as all screens show it. One that is absent is no text: the date library would show the present one. */
export function formatTime(time: number | string | null | undefined): string {
  return time == null || time === '' ? '' : dayjs(time).format(config.TIME_DISPLAY_FORMAT);
}
