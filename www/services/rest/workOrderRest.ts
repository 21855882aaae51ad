import type { Comment, ItemList, ProductionPlan, RoutingTask, WorkOrder } from '../records';
import { CommonRest, expectItems, expectRecord } from './commonRest';

const QUANTITIES = ['expectedQuantity', 'actualQuantity', 'rejectQuantity', 'scrapQuantity'] as const;

type PlanIdentity = Pick<
  ProductionPlan,
  'startTime' | 'endTime' | 'product' | 'factory' | 'routingTask' | 'operator' | 'workOrderNumber'
>;

/** What was produced since the last report. The quantities are added to the plan's totals. */
export interface ProductionReport extends PlanIdentity {
  actualQuantity: number;
  rejectQuantity: number;
  scrapQuantity: number;
  /** Reason and details go with a quantity above 0 only. */
  rejectReason?: string;
  rejectDetails?: string;
  scrapReason?: string;
  scrapDetails?: string;
}

export class WorkOrdersREST extends CommonRest {
  /** One page of the work orders whose names hold the text, the latest first. */
  getWorkOrders(
    text: string,
    offset: number,
    limit: number,
  ): Promise<ItemList<WorkOrder> & { total: number }> {
    const query = { text, offset: `${offset}`, limit: `${limit}` };
    return expectItems(this.send('GET', ['workOrders'], { query }));
  }

  /** The work order as it is now, unless its name has changed. */
  async findWorkOrder({ id, name }: WorkOrder): Promise<WorkOrder | undefined> {
    return (await this.getWorkOrders(name, 0, 15)).items.find((order) => order.id === id);
  }

  updateRoutingTask(
    task: string,
    workOrderId: string,
    body: { task: string; state: string },
  ): Promise<RoutingTask> {
    const path = ['workOrders', workOrderId, 'routingTasks', task];
    return expectRecord(this.send<RoutingTask>('PATCH', path, { body }), (answer) => answer.task === task);
  }

  /** Gives the new comment alone. */
  postRoutingTaskComment(task: string, workOrderId: string, body: { text: string }): Promise<Comment> {
    const path = ['workOrders', workOrderId, 'routingTasks', task, 'comments'];
    return expectRecord(this.send<Comment>('POST', path, { body }), ({ text }) => typeof text === 'string');
  }

  /** The plans of the task that the operator works on. */
  getProductionPlan(workOrderId: string, task: string, userName: string): Promise<ItemList<ProductionPlan>> {
    const query = { workOrderNumber: workOrderId, routingTask: task, operator: userName };
    return expectItems(this.send('GET', ['productionPlans'], { query }));
  }

  updateProductionPlan(planId: string, body: ProductionReport): Promise<ProductionPlan> {
    const answer = this.send<ProductionPlan>('POST', ['productionPlans', planId, 'quantities'], { body });
    return expectRecord(answer, (plan) => QUANTITIES.every((name) => Number.isFinite(plan[name])));
  }
}
