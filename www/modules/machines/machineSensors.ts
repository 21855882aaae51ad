import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqchart';
import 'zqs/zqcheckboxset';
import 'zqs/zqlabel';
import 'zqs/zqselectcombobox';
import App from '../../app';
import { type Choice, expectChoices } from '../../components/details/choices';
import { coverChoices } from '../../components/details/coverChoices';
import config from '../../config';
import { explainFailure, type Failure } from '../../failures';
import { cameBack } from '../../presence';
import { BEHIND_PLAN } from '../../services/elasticsearch/machineES';
import type { Machine } from '../../services/records';
import { getMachine } from './currentMachine';
import { MachineHistory } from './machineHistory';
import { getPeriodChoices, LIVE, PERIODS } from './sensorPeriods';
import { makeBehindPlanSeries, makeSensorSeries, markProducts, markStateChanges } from './sensorSeries';
import { explainItem } from './sensorTooltip';

/** Milliseconds between two looks at what the sensors measure. */
const LIVE_INTERVAL = 10_000;

type SensorSeries = ReturnType<typeof makeSensorSeries> | ReturnType<typeof makeBehindPlanSeries>;

/** What the machine's sensors have measured, beside what has happened to it meanwhile. */
export default class MachineSensors {
  readonly App = App;
  readonly coverChoices = coverChoices;
  readonly tooltip = explainItem;
  machine?: Machine;
  readonly showFilters = ko.observable(false);
  readonly periods = getPeriodChoices();
  readonly periodsValue = ko.observable(LIVE);
  readonly attributes: ko.ObservableArray<Choice> = ko.observableArray();
  readonly attrValue: ko.ObservableArray<string> = ko.observableArray();
  readonly additionalInfo: ko.ObservableArray<string> = ko.observableArray();
  /** Null while they are being loaded. */
  readonly series = ko.observable<SensorSeries[] | null>([]);
  /** Until it is known which sensors there are. */
  readonly #isStarting = ko.observable(true);
  readonly loading = ko.pureComputed(
    () => this.#isStarting() || (this.series() === null && this.attributes().length > 0),
  );
  /** The chart would say that there is nothing, which nobody knows while it loads or after a failure. */
  readonly hidesChart = ko.pureComputed(
    () => this.loading() || (this.errorMessage() !== '' && !this.series()?.length),
  );
  readonly timeStartLabel = ko.observable('');
  readonly xAxisData = ko.observable<object>({});
  readonly dataCursor = 'on';
  readonly tickLineColor = 'var(--zq-color-border)';
  readonly textStyle = { fontSize: getSmallSize(), color: 'var(--zq-color-text-secondary)' };
  readonly errorMessage = ko.observable('');
  /** The fields take whatever is typed, the server only what it knows. */
  readonly attributeValidators = [expectChoices(() => this.attributes.peek())];
  readonly periodValidators = [expectChoices(() => this.periods)];
  /** The timer that keeps live values current. */
  interval: number | null = null;
  #history?: MachineHistory;
  /** Grows with each wish, of which only the latest counts. */
  #wishes = 0;
  #hasLeft = false;
  readonly #subscription = this.additionalInfo.subscribe(() => this.fetchMetrics());
  readonly #returnSubscription = cameBack.subscribe(() => {
    if (this.attrValue.peek().length > 0) this.#readOn();
  });

  handleBindingsApplied(): Promise<void> {
    return this.load();
  }

  dispose(): void {
    this.#subscription.dispose();
    this.#returnSubscription.dispose();
    this.#hasLeft = true;
    this.#wishes++;
    this.#stopTimer();
  }

  load = async (): Promise<void> => {
    this.errorMessage('');
    this.#isStarting(true);
    try {
      this.machine = await getMachine();
      await this.loadSensorsData();
    } catch (error) {
      this.#tell(error);
    }
    // Nobody would stop the timer of a screen that has gone meanwhile.
    if (this.#hasLeft) return;
    const isShown = this.fetchMetrics();
    this.#isStarting(false);
    await isShown;
  };

  /** Reads what was missing. What is chosen stays, and so does a curve until there is a new one. */
  tryAgain = async (): Promise<void> => {
    if (this.attributes.peek().length === 0) return this.load();
    this.errorMessage('');
    return this.series.peek()?.length ? this.#readOn() : this.fetchMetrics();
  };

  /** Finds the sensors of the machine, and chooses the first one. */
  async loadSensorsData(): Promise<void> {
    if (!this.machine) return;
    try {
      const service = App.getService('data-sets-rest');
      const { items } = await service.getDataSetAttributes(this.machine.typeId, config.ORG?.id ?? '');
      const sensors = items.filter(({ layoutType }) => layoutType === 'SENSOR_ATTRIBUTES');
      this.attributes(sensors.map(({ name, referenceId }) => ({ label: name, value: referenceId })));
    } catch (error) {
      this.attributes([]);
      this.#tell(error);
    }
    this.attrValue(
      this.attributes
        .peek()
        .slice(0, 1)
        .map(({ value }) => value),
    );
    const field = document.querySelector<HTMLElementTagNameMap['zq-combobox-many']>('#sensor-attributes');
    if (field) setTimeout(() => field.refresh());
  }

  toggleShowFilters = (): void => this.showFilters(!this.showFilters.peek());

  timeSelectionChange = (): Promise<void> => this.fetchMetrics();

  attributeSelectionChange = (): Promise<void> => this.fetchMetrics();

  /** Shows what is chosen now. */
  async fetchMetrics(): Promise<void> {
    this.#stopTimer();
    this.#wishes++;
    this.series([]);
    if (!this.machine || this.attrValue.peek().length === 0) return;
    this.series(null);
    const { span, start } = PERIODS[this.periodsValue.peek()] ?? PERIODS[LIVE];
    this.timeStartLabel(start);
    if (this.#history?.span !== span) this.#history = new MachineHistory(this.machine.id, span);
    await this.#readOn();
  }

  /** Reads up to the present moment, and live values from there on. */
  #readOn(): Promise<void> {
    this.#stopTimer();
    return this.periodsValue.peek() === LIVE ? this.fetchLive() : this.fetchHistorical();
  }

  async fetchLive(): Promise<void> {
    let isReading = false;
    const read = async () => {
      // Nobody looks while the phone sleeps.
      if (isReading || document.hidden) return;
      isReading = true;
      await this.fetchHistorical();
      isReading = false;
    };
    this.interval = window.setInterval(read, LIVE_INTERVAL);
    await read();
  }

  /** Reads up to the present moment. What is shown stays when that fails. */
  async fetchHistorical(): Promise<void> {
    const wish = ++this.#wishes;
    try {
      const shown = await this.#readChart();
      if (wish !== this.#wishes) return;
      this.errorMessage('');
      this.xAxisData(shown.xAxis);
      this.series(shown.series);
    } catch (error) {
      if (wish !== this.#wishes) return;
      this.series(this.series.peek() ?? []);
      this.#tell(error);
    }
  }

  async #readChart() {
    const { id } = this.machine as Machine;
    const history = this.#history as MachineHistory;
    const now = Date.now();
    const start = now - history.span;
    const chosen = this.attributes.peek().filter(({ value }) => this.attrValue.peek().includes(value));
    const [hasPlan, hasStates, hasProducts] = ['behindPlan', 'stateChanges', 'productsManufactured'].map(
      (info) => this.additionalInfo.peek().includes(info),
    );
    const service = App.getService('machine-es');
    const [values, states, products] = await Promise.all([
      history.read([...chosen.map(({ value }) => value), ...(hasPlan ? [BEHIND_PLAN] : [])], now),
      hasStates ? service.getMachineEvents(id, 'STATE', start) : [],
      hasProducts ? service.getMachineEvents(id, 'PRODUCT', start) : [],
    ]);
    const curves = chosen.map((choice) => makeSensorSeries(choice, values.get(choice.value) ?? []));
    const series = hasPlan ? [...curves, makeBehindPlanSeries(values.get(BEHIND_PLAN) ?? [])] : curves;
    const referenceObjects = [...markProducts(products, now), ...markStateChanges(states)];
    return {
      series,
      xAxis: { min: start, max: now, referenceObjects, tickLabel: { style: this.textStyle } },
    };
  }

  #stopTimer(): void {
    if (this.interval !== null) clearInterval(this.interval);
    this.interval = null;
  }

  #tell(error: unknown): void {
    console.error(error);
    this.errorMessage(explainFailure(error as Failure));
  }
}

/** Charts measure in pixels, but grow with the texts of the page. */
function getSmallSize(): string {
  return `${0.75 * Number.parseFloat(getComputedStyle(document.documentElement).fontSize)}px`;
}
