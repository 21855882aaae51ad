/*
 * Turns a stretch of the content from pixels into times, gathers the times that get a line there,
 * and writes them as pixels into three paths. Each draw replaces the earlier commands, so nothing
 * has to be removed first. The series must be laid out before, as its strip gives the lines their
 * place and length.
 */
import { toTime } from 'zqs/zqlumo-timecomponent';
import { Container, Path, Stroke } from 'zqs/zqlumo-toolkit';
import type { Interval, TimeAxis } from 'zqs/zqtimeaxis-toolkit';
import { LumoTimelineStyleUtils as Styles } from '../styles';
import type { LumoTimelineSeries } from './series';

const SEPARATOR_COLOR = '#bcc7d2';

/** The lines across a series: one drawn thing for all of a kind. */
export class SeriesLines extends Container {
  /**
   * Paths are added in this order, so reference lines lie over major ones, and those over minor
   * ones.
   */
  readonly #minor = this.#addPath();
  readonly #major = this.#addPath();
  readonly #references = this.#addPath();

  constructor(private readonly series: LumoTimelineSeries) {
    super(series.getTimeline().getCtx());
  }

  /** @param start pixels from the start of the content, as is the end */
  draw(start: number, end: number): void {
    const timeline = this.series.getTimeline();
    const options = timeline.getOptions();
    const range = { start: timeline.getPosDate(start), end: timeline.getPosDate(end) };
    const color = options.axisStyleDefaults?.separatorColor ?? SEPARATOR_COLOR;
    // Without an axis the list of starts is empty, so vertical timelines get an empty minor path.
    const minor = timeline.isVertical() ? null : timeline.getTimeAxis();
    this.#minor.setCmds(this.#makeLines(listStarts(minor, range)));
    this.#minor.setStroke(new Stroke(color, 1, 1, false, { dashArray: '3' }));
    this.#major.setCmds(this.#makeLines(listStarts(timeline.getSeriesTimeAxis(), range)));
    this.#major.setStroke(new Stroke(color));
    // Values that give no time become empty arrays, which flatMap drops, while a time of 0 stays.
    const references = (options.referenceObjects ?? []).flatMap((value) => toTime(this.context, value) ?? []);
    this.#references.setCmds(
      this.#makeLines(references.filter((time) => time >= range.start && time <= range.end)),
    );
    this.#references.setStroke(new Stroke(Styles.getReferenceObjectColor(options), 1, 2));
  }

  #addPath(): Path {
    const path = new Path(this.context, '');
    path.setMouseEnabled(false);
    path.setPixelHinting(true);
    this.addChild(path);
    return path;
  }

  /**
   * No times give an empty string, which clears the path.
   */
  #makeLines(times: readonly number[]): string {
    const strip = this.series.getStrip();
    return times
      .map((time) => strip.toLine(this.series.getTimeline().getDatePos(time), 0, strip.size))
      .join('');
  }
}

function listStarts(axis: TimeAxis | null, { start, end }: Interval): number[] {
  return axis ? axis.listIntervals(start, end).map((interval) => interval.start) : [];
}
