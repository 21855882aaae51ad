/*
 * Shows spark charts within a sentence and as larger drawings, all from one series of 24 numbers.
 * The differences and the series with gaps are derived from that series when the section is
 * created, and nothing changes afterwards.
 */
import 'zqs/zqsparkchart';
import { makeRandom } from '../../sensor-data';
import '../../drawing.css';

const COLORS = { high: '#00745a', low: '#b3261e' };

export const view = `
<p>
  Output of the last hours
  <zq-spark-chart items="[[values]]" title="Output: rising since noon"></zq-spark-chart>
  in a sentence, as an area
  <zq-spark-chart type="area" items="[[values]]" title="The same as an area"></zq-spark-chart>
  and as bars
  <zq-spark-chart type="bar" items="[[values]]" title="The same as bars"></zq-spark-chart>.
</p>
<div class="gallery-drawings">
  <figure>
    <figcaption>The greatest and the least value</figcaption>
    <zq-spark-chart items="[[values]]" high-color="[[colors.high]]" low-color="[[colors.low]]" marker-size="8"
      style="width: 100%; height: 4rem"></zq-spark-chart>
  </figure>
  <figure>
    <figcaption>Bars above and below 0, the last one marked</figcaption>
    <zq-spark-chart type="bar" items="[[changes]]" last-color="[[colors.low]]" baseline-scaling="zero"
      style="width: 100%; height: 4rem"></zq-spark-chart>
  </figure>
  <figure>
    <figcaption>Only points, with gaps and a limit</figcaption>
    <zq-spark-chart items="[[gaps]]" line-type="none" reference-objects="[[limits]]"
      style="width: 100%; height: 4rem"></zq-spark-chart>
  </figure>
  <figure>
    <figcaption>One value, and none</figcaption>
    <zq-spark-chart items="[[[5]]]" line-type="none"></zq-spark-chart>
    <zq-spark-chart items="[[[]]]"></zq-spark-chart>
  </figure>
</div>`;

/** Charts of the size of a word. */
export default class SparkChartSection {
  /**
   * Makes the constants reachable for the bindings, which see members of the section but not
   * variables of the module.
   */
  readonly colors = COLORS;
  /**
   * Must stay above `changes` and `gaps`, because fields are initialised in the order they are
   * written. The private method can already be called here, although it stands further down.
   */
  readonly values = this.#makeValues(24);
  /**
   * Moves the zero line to 50, so that bars point both ways: 42.4 becomes −8.
   */
  readonly changes = this.values.map((value) => Math.round(value - 50));
  /**
   * Replaces indexes 3, 8, 13, 18 and 23 by null, which leaves a gap, whereas 0 would be drawn as
   * a value. The last point is among them.
   */
  readonly gaps = this.values.map((value, i) => (i % 5 === 3 ? null : value));
  readonly limits = [{ value: 60, color: COLORS.low }];

  #makeValues(count: number): number[] {
    const random = makeRandom(8);
    // The term `i` makes the series rise by one per step beneath the random part.
    return Array.from({ length: count }, (_, i) => 30 + i + random() * 30);
  }
}
