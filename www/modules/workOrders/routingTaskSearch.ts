/*
 * Lists the routing tasks of the current work order and opens those that the user operates. The
 * constructor takes the order from the app, which must hold one by then, and fills the observable
 * array that the list reads through its data provider. Later answers about the same order replace
 * the array's content, until dispose ends that.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbutton';
import 'zqs/zqlistview';
import App from '../../app';
import { joinFacts } from '../../joinFacts';
import type { RoutingTask } from '../../services/records';
import { isOperatedBy } from './operatedTask';

/** The routing tasks of the chosen work order. */
export default class RoutingTaskSearch {
  readonly App = App;
  readonly back = App.goBack;
  readonly username = App.iotUser.userName;
  readonly tasks = ko.observableArray<RoutingTask>();
  readonly dataSource = new ArrayDataProvider<string, RoutingTask>(this.tasks, { keyAttributes: 'id' });
  /**
   * Settled once from the tasks at the start; later answers don't change it.
   */
  readonly hasTasksOfOthers: boolean;
  readonly #answers: ko.Subscription;

  constructor() {
    const workOrder = App.getCurrentObject('workOrder');
    if (!workOrder) throw new Error('The tasks need a work order');
    this.tasks(workOrder.routingTasks ?? []);
    this.hasTasksOfOthers = this.tasks.peek().some((task) => !this.isOperated(task));
    // The id check keeps the tasks of another work order out of this list.
    this.#answers = App.followAnswers('workOrder', ({ id, routingTasks }) => {
      if (id === workOrder.id) this.tasks(routingTasks);
    });
  }

  dispose(): void {
    this.#answers.dispose();
  }

  isOperated(task: RoutingTask): boolean {
    return isOperatedBy(this.username, task);
  }

  /** How the task stands and, where it isn't the user's, whose it is. */
  describe(task: RoutingTask): string {
    const others = this.isOperated(task) ? [] : (task.operators ?? []);
    return joinFacts(App.translateWord(task.state), others.join(', '));
  }

  next = ({ detail }: CustomEvent<{ context: { data: RoutingTask } }>): void =>
    this.open(detail.context.data);

  /**
   * Leaves tasks of others closed, also when next calls it. The record is set before the move, so
   * that it is there when the new screen starts.
   */
  open(task: RoutingTask): void {
    if (!this.isOperated(task)) return;
    App.setCurrentObject('routingTask', task);
    App.goTo('routingTask');
  }
}
