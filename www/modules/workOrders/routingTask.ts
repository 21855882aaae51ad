import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import App from '../../app';
import '../../components/comments/comments';
import type { ChoiceEvent } from '../../components/details/choiceRow';
import '../../components/details/choiceRow';
import { toChoices } from '../../components/details/choices';
import { focusEditor, showField } from '../../components/details/focusEditor';
import { RecordDetails } from '../../components/details/recordDetails';
import { showNote } from '../../components/notes/notes';
import { explainFailure, type Failure } from '../../failures';
import {
  type Comment,
  type ProductionPlan,
  type RoutingTask,
  TASK_STATES,
  type WorkOrder,
} from '../../services/records';
import type { ProductionReport } from '../../services/rest/workOrderRest';
import { type Entry, type Kind, makeReport, ReportDraft } from './productionReport';
import { Quantity, writeAmount } from './quantities';

export default class RoutingTaskDetails extends RecordDetails {
  readonly workOrder: WorkOrder;
  readonly username = App.iotUser.userName;
  readonly stateValue = ko.observable('');
  readonly productionPlan = ko.observable<ProductionPlan>();
  /** Only a plan that has started can be reported against. */
  readonly foundProductionPlan = ko.observable(false);
  readonly isSaving = ko.observable(false);

  readonly #actual = new Quantity('actual');
  readonly #reject = new Quantity('reject');
  readonly #scrap = new Quantity('scrap');
  readonly quantities = [this.#actual, this.#reject, this.#scrap];
  readonly expectedQuantityValue = ko.observable<number>();
  readonly actualQuantityValue = this.#actual.current;
  readonly rejectQuantityValue = this.#reject.current;
  readonly scrapQuantityValue = this.#scrap.current;
  readonly addedActualQuantityValue = this.#actual.added;
  readonly addedRejectQuantityValue = this.#reject.added;
  readonly addedScrapQuantityValue = this.#scrap.added;
  readonly rejectReason = this.#reject.reason;
  readonly rejectDetails = this.#reject.details;
  readonly scrapReason = this.#scrap.reason;
  readonly scrapDetails = this.#scrap.details;

  readonly writeAmount = writeAmount;

  readonly planLoading = ko.observable(true);
  readonly planFailure = ko.observable('');
  /** Why there are no quantities. */
  readonly planState = ko.pureComputed(() => this.#describePlan());
  readonly hasAmounts = ko.pureComputed(() => this.quantities.some(({ amount }) => amount() > 0));

  /** The bar with the button takes room from the rows while somebody types. */
  readonly #barWatch = this.hasAmounts.subscribe(showField);

  readonly #service = App.getService('work-order-rest');
  readonly #routingTask: ko.Observable<RoutingTask>;
  #draft?: ReportDraft;
  /** Keeps what is entered, as long as it was not sent. */
  #keeping?: ko.Computed<void>;

  constructor() {
    super();
    const [workOrder, task] = [App.getCurrentObject('workOrder'), App.getCurrentObject('routingTask')];
    if (!workOrder || !task) throw new Error('The details need a routing task and its work order');
    this.workOrder = workOrder;
    this.#routingTask = ko.observable(task);
    this.comments(this.getComments());
    this.keepComment(task.task);
  }

  /** As the server knows it: a changed state replaces the whole. */
  get routingTask(): RoutingTask {
    return this.#routingTask();
  }

  set routingTask(task: RoutingTask) {
    this.#routingTask(task);
  }

  handleBindingsApplied(): Promise<void> {
    this.closeEditorsBeside();
    return this.loadPlan();
  }

  override dispose(): void {
    super.dispose();
    this.#keeping?.dispose();
    this.#barWatch.dispose();
  }

  getComments(): Comment[] {
    return this.routingTask.comments ?? [];
  }

  setState = (): void => {
    this.options(toChoices(TASK_STATES));
    this.stateValue(this.routingTask.state);
    this.editing('state');
  };

  changedState = ({ detail: { value } }: ChoiceEvent): void => {
    if (!value) return;
    const { task } = this.routingTask;
    this.change(async () =>
      this.#take(await this.#service.updateRoutingTask(task, this.workOrder.id, { task, state: value })),
    );
  };

  setQuantity(row: string): void {
    if (row !== 'expected' && !this.quantities.some(({ kind }) => kind === row)) return;
    this.editing(row);
    focusEditor(document.querySelector('.quantities'));
  }

  changedNumberInputValue(kind: Kind): (event: CustomEvent<{ value: number | null }>) => void {
    return ({ detail: { value } }) => this.quantities.find((row) => row.kind === kind)?.added(value);
  }

  loadPlan = async (): Promise<void> => {
    this.planFailure('');
    this.planLoading(true);
    try {
      const { task } = this.routingTask;
      const { items } = await this.#service.getProductionPlan(this.workOrder.id, task, this.username);
      if (items.length > 0) this.#showPlan(items[0]);
    } catch (error) {
      console.error(error);
      this.planFailure(explainFailure(error as Failure));
    } finally {
      this.planLoading(false);
    }
  };

  handleSave = async (): Promise<void> => {
    const plan = this.productionPlan();
    const entry = this.#readEntry();
    if (this.quantities.some(({ kind, isWrong }) => isWrong() && this.editing() === kind)) return;
    if (!plan || this.isSaving() || entry.actual + entry.reject + entry.scrap === 0) return;
    this.isSaving(true);
    await this.updateProductionPlan(plan.id, makeReport(plan, entry));
    this.isSaving(false);
  };

  /** Adds what was produced to the plan. That ends the work on the task, so the list of work orders follows. */
  updateProductionPlan(planId: string, payload: ProductionReport): Promise<void> {
    // It would be there again for whoever comes back before the answer, and be booked twice.
    this.#keeping?.dispose();
    this.#draft?.forget();
    return this.change(async () => {
      try {
        this.#showTotals(await this.#service.updateProductionPlan(planId, payload));
      } catch (error) {
        this.#draft?.keep(this.#readEntry(), true);
        throw error;
      }
      for (const { added } of this.quantities) added(0);
      showNote(App.getTranslatedText('reportSaved'));
      if (this.hasLeft) return;
      App.setCurrentObject('workOrder', null);
      App.setCurrentObject('routingTask', null);
      App.returnTo('workOrderSearch');
    }, 'reportFailed');
  }

  protected override async sendComment(text: string): Promise<void> {
    const { task } = this.routingTask;
    const comment = await this.#service.postRoutingTaskComment(task, this.workOrder.id, { text });
    this.#take({ ...this.routingTask, comments: [comment, ...this.getComments()] });
    this.comments(this.getComments());
  }

  #showPlan(plan: ProductionPlan): void {
    this.productionPlan(plan);
    this.#showTotals(plan);
    if (plan.startTime >= Date.now()) return;
    this.foundProductionPlan(true);
    this.#draft = new ReportDraft(plan);
    const kept = this.#draft.read();
    if (kept?.mayBeBooked) this.#warnOfBooking(kept.entry);
    else if (kept) this.#fillIn(kept.entry);
    this.#keeping = ko.computed(() => this.#draft?.keep(this.#readEntry()));
  }

  #showTotals(plan: ProductionPlan): void {
    this.expectedQuantityValue(plan.expectedQuantity);
    this.actualQuantityValue(plan.actualQuantity);
    this.rejectQuantityValue(plan.rejectQuantity);
    this.scrapQuantityValue(plan.scrapQuantity);
  }

  #describePlan(): string {
    const plan = this.productionPlan();
    if (this.foundProductionPlan()) return '';
    if (!plan) return App.getTranslatedText('noPlan');
    return App.getTranslatedText('planStarts', { time: this.timeString(plan.startTime) });
  }

  #readEntry(): Entry {
    const [actual, reject, scrap] = this.quantities.map(({ amount }) => amount());
    return {
      actual,
      reject,
      scrap,
      rejectReason: this.rejectReason(),
      rejectDetails: this.rejectDetails(),
      scrapReason: this.scrapReason(),
      scrapDetails: this.scrapDetails(),
    };
  }

  #fillIn(entry: Entry): void {
    for (const { kind, added } of this.quantities) added(entry[kind] || null);
    this.rejectReason(entry.rejectReason);
    this.rejectDetails(entry.rejectDetails);
    this.scrapReason(entry.scrapReason);
    this.scrapDetails(entry.scrapDetails);
  }

  #warnOfBooking(entry: Entry): void {
    const quantities = this.quantities
      .filter(({ kind }) => entry[kind] > 0)
      .map(({ kind, name }) => `${App.getTranslatedText(name)}: ${writeAmount(entry[kind])}`);
    App.showWarningDialog(
      App.getTranslatedText('warning'),
      App.getTranslatedText('totalsChanged', { quantities: quantities.join(', ') }),
      App.getTranslatedText('ok'),
    );
  }

  /** Shows the task as it is now, here and in the list that one comes back to. */
  #take(task: RoutingTask): void {
    this.routingTask = task;
    if (App.getCurrentObject('routingTask')?.id === task.id) App.setCurrentObject('routingTask', task);
    const order = App.getCurrentObject('workOrder');
    if (order?.id !== this.workOrder.id) return;
    const routingTasks = order.routingTasks.map((other) => (other.id === task.id ? task : other));
    App.setCurrentObject('workOrder', { ...order, routingTasks });
  }
}
