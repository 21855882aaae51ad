import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import App from '../../app';
import { cameBack } from '../../presence';
import '../../components/comments/comments';
import type { ChoiceEvent } from '../../components/details/choiceRow';
import '../../components/details/choiceRow';
import { toChoices } from '../../components/details/choices';
import { focusEditor, showField } from '../../components/details/focusEditor';
import { RecordDetails } from '../../components/details/recordDetails';
import { showNote } from '../../components/notes/notes';
import { loadWithNotice } from '../../components/notices/loadWithNotice';
import { joinFacts } from '../../joinFacts';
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

/** The row of a change that is a report. */
const REPORT = 'productionPlan';

export default class RoutingTaskDetails extends RecordDetails {
  /** As it is known by now. */
  workOrder: WorkOrder;
  readonly username = App.iotUser.userName;
  readonly stateValue = ko.observable('');
  readonly productionPlan = ko.observable<ProductionPlan>();
  /** Only a plan that has started can be reported against. */
  readonly foundProductionPlan = ko.observable(false);
  /** Whether a report is on its way, also one of an earlier visit. */
  readonly isSaving = ko.pureComputed(() => this.isChanging(REPORT));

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
  readonly rejectReason = this.#reject.reason.value;
  readonly rejectDetails = this.#reject.details.value;
  readonly scrapReason = this.#scrap.reason.value;
  readonly scrapDetails = this.#scrap.details.value;

  readonly writeAmount = writeAmount;

  readonly planLoading = ko.observable(true);
  readonly planFailure = ko.observable('');
  /** Why there are no quantities, or why none can be entered. */
  readonly planState = ko.pureComputed(() => this.#describePlan());
  readonly hasAmounts = ko.pureComputed(() => this.quantities.some(({ amount }) => amount() > 0));

  /** The bar with the button takes room from the rows while somebody types. */
  readonly #barWatch = this.hasAmounts.subscribe(showField);

  /** The totals count again once a report of an earlier visit is answered. */
  readonly #reportWatch = this.isSaving.subscribe((isSaving) => {
    if (!isSaving && !this.#draft) this.loadPlan();
  });

  readonly #returnWatch = cameBack.subscribe(() => this.#readPlanAgain());
  /** Grows with each reading of the plan. What a return has asked for counts only where none has followed. */
  #reads = 0;

  readonly #service = App.getService('work-order-rest');
  readonly #routingTask: ko.Observable<RoutingTask>;
  #draft?: ReportDraft;
  /** Keeps what is entered, as long as it was not sent. */
  #keeping?: ko.Computed<void>;

  readonly #answers = App.followAnswers('workOrder', ({ routingTasks }) => this.#show(routingTasks));

  constructor() {
    const [workOrder, task] = [App.getCurrentObject('workOrder'), App.getCurrentObject('routingTask')];
    if (!workOrder || !task) throw new Error('The details need a routing task and its work order');
    super(task.task, task.comments);
    this.workOrder = workOrder;
    this.#routingTask = ko.observable(task);
  }

  /** As the server knows it: a changed state replaces the whole. */
  get routingTask(): RoutingTask {
    return this.#routingTask();
  }

  set routingTask(task: RoutingTask) {
    this.#routingTask(task);
  }

  handleBindingsApplied(): Promise<void> {
    this.start();
    return this.loadPlan();
  }

  override dispose(): void {
    super.dispose();
    this.#answers.dispose();
    this.#keeping?.dispose();
    this.#barWatch.dispose();
    this.#reportWatch.dispose();
    this.#returnWatch.dispose();
  }

  override get recordName(): string {
    return joinFacts(this.routingTask.taskName, this.workOrder.name);
  }

  getComments(): Comment[] {
    return this.routingTask.comments ?? [];
  }

  setState = (): void => {
    this.options(toChoices(TASK_STATES));
    this.stateValue(this.findWord('state', this.routingTask.state));
    this.edit('state');
  };

  changedState = ({ detail: { value } }: ChoiceEvent): void => {
    if (!value) return;
    const { task } = this.routingTask;
    this.choose('state', value, async () => {
      const answer = await this.#service.updateRoutingTask(task, this.workOrder.id, { task, state: value });
      // Comments may have come since the server wrote it.
      this.#take(({ comments }) => ({ ...answer, comments }));
    });
  };

  setQuantity(row: string): void {
    if (row !== 'expected' && !this.quantities.some(({ kind }) => kind === row)) return;
    // What is on its way can't be changed any more, and first it must be known what has become of it.
    if (this.isSaving() || !this.#draft) return;
    this.edit(row);
    focusEditor(document.querySelector('.quantities'));
  }

  changedNumberInputValue(kind: Kind): (event: CustomEvent<{ value: number | null }>) => void {
    return ({ detail: { value } }) => this.quantities.find((row) => row.kind === kind)?.added(value);
  }

  loadPlan = (): Promise<void> =>
    loadWithNotice({ loading: this.planLoading, failure: this.planFailure }, () => this.#readPlan());

  handleSave = async (): Promise<void> => {
    const plan = this.productionPlan();
    const wrong = this.#findWrong();
    if (wrong) this.setQuantity(wrong.kind);
    if (wrong || !plan || this.isSaving() || !this.hasAmounts()) return;
    this.edit('');
    await this.updateProductionPlan(plan.id, makeReport(plan, this.#readEntry()));
  };

  /** Adds what was produced to the plan. */
  updateProductionPlan(planId: string, payload: ProductionReport): Promise<void> {
    return this.change(
      { row: REPORT },
      async () => {
        if (await this.#dropBooked()) return;
        this.#keeping?.dispose();
        this.#draft?.keepSent(this.#readEntry());
        const plan = await this.#service.updateProductionPlan(planId, payload);
        this.#showTotals(plan);
        this.#draft?.forget();
        for (const quantity of this.quantities) quantity.clear();
        if (!this.hasLeft) this.#leadOn(plan);
      },
      () => this.#dropBooked(),
      'reportFailed',
    );
  }

  /**
   * A report ends the work on the task, so the list of work orders follows. Who has turned to something else here
   * meanwhile stays, and may report again.
   */
  #leadOn(plan: ProductionPlan): void {
    const isAtWork = this.isAtWork();
    showNote(App.getTranslatedText('reportSaved'), isAtWork ? 'routingTask' : 'workOrderSearch');
    if (isAtWork) {
      // What a return has asked for may be older.
      this.#reads++;
      this.#showPlan(plan);
      return;
    }
    App.setCurrentObject('workOrder', null);
    App.setCurrentObject('routingTask', null);
    App.returnTo('workOrderSearch');
  }

  /** An editor stays open while something else than an amount stands in it, which no row could show. */
  protected override edit(row: string): void {
    super.edit(this.#findWrong()?.kind ?? row);
  }

  protected override async sendComment(text: string): Promise<void> {
    const { task } = this.routingTask;
    const comment = await this.#service.postRoutingTaskComment(task, this.workOrder.id, { text });
    // Who came back meanwhile may have read it with the task.
    this.#take((known) => ({
      ...known,
      comments: [comment, ...(known.comments ?? []).filter((other) => !isSameComment(other, comment))],
    }));
  }

  protected override async reread(): Promise<RoutingTask | undefined> {
    const order = await this.#service.findWorkOrder(this.workOrder);
    if (order) this.#share(order);
    return order?.routingTasks.find(({ id }) => id === this.routingTask.id);
  }

  /**
   * Where the last try had no answer, reads the plan anew. If the totals have changed, empties the fields and tells the
   * user of it. Gives whether nothing is left to send.
   */
  async #dropBooked(): Promise<boolean> {
    if (!this.#draft?.isDoubtful) return false;
    await this.#readPlan();
    return !this.hasAmounts();
  }

  #findWrong(): Quantity | undefined {
    return this.quantities.find(({ isWrong }) => isWrong());
  }

  async #readPlan(): Promise<void> {
    this.#reads++;
    const plan = await this.#findPlan();
    if (plan) this.#showPlan(plan);
  }

  async #findPlan(): Promise<ProductionPlan | undefined> {
    const { task } = this.routingTask;
    const { items } = await this.#service.getProductionPlan(this.workOrder.id, task, this.username);
    return items[0];
  }

  /** Shows the plan as it is by now. What was entered beside it stays, and all stays where that fails. */
  async #readPlanAgain(): Promise<void> {
    const number = ++this.#reads;
    try {
      const plan = await this.#findPlan();
      // Another answer is about to bring it, or nobody sees it any more.
      if (number !== this.#reads || this.hasLeft || this.planLoading.peek() || this.isSaving.peek()) return;
      this.planFailure('');
      if (plan && !this.#draft) {
        this.#showPlan(plan);
      } else if (plan && plan.id === this.#draft?.plan.id) {
        this.#draft.plan = plan;
        this.productionPlan(plan);
        this.#showTotals(plan);
      }
    } catch (error) {
      // Nobody has asked for this.
      console.error(error);
    }
  }

  #showPlan(plan: ProductionPlan): void {
    this.productionPlan(plan);
    this.#showTotals(plan);
    if (plan.startTime >= Date.now()) return;
    this.foundProductionPlan(true);
    // What was entered is on its way from an earlier visit.
    if (this.isSaving.peek() && !this.#draft) return;
    this.#keeping?.dispose();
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
    if (this.isSaving()) return App.getTranslatedText('reportOnItsWay');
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
      rejectReason: this.#reject.reason.read(),
      rejectDetails: this.#reject.details.read(),
      scrapReason: this.#scrap.reason.read(),
      scrapDetails: this.#scrap.details.read(),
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
    for (const quantity of this.quantities) quantity.clear();
    const quantities = this.quantities
      .filter(({ kind }) => entry[kind] > 0)
      .map(({ kind, name }) => `${App.getTranslatedText(name)}: ${writeAmount(entry[kind])}`);
    App.showWarningDialog(
      this.recordName,
      App.getTranslatedText('totalsChanged', { quantities: quantities.join(', ') }),
      App.getTranslatedText('ok'),
    );
  }

  /** Changes the task as the server has answered, in the order as it is known by now. */
  #take(change: (task: RoutingTask) => RoutingTask): void {
    const { id } = this.routingTask;
    const current = App.getCurrentObject('workOrder');
    const order = current?.id === this.workOrder.id ? current : this.workOrder;
    const routingTasks = order.routingTasks.map((task) => (task.id === id ? change(task) : task));
    this.#share({ ...order, routingTasks });
  }

  /** Shows the order and its task wherever they are shown by now. */
  #share(order: WorkOrder): void {
    const { id } = this.routingTask;
    const task = order.routingTasks.find((other) => other.id === id);
    this.workOrder = order;
    if (task && App.getCurrentObject('routingTask')?.id === id) App.setCurrentObject('routingTask', task);
    App.takeAnswer('workOrder', order);
  }

  #show(tasks: RoutingTask[]): void {
    const task = tasks.find(({ id }) => id === this.routingTask.id);
    if (!task) return;
    this.routingTask = task;
    this.comments(this.getComments());
  }
}

function isSameComment(a: Comment, b: Comment): boolean {
  return a.createdTime === b.createdTime && a.createdBy === b.createdBy && a.text === b.text;
}
