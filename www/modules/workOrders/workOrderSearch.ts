import App from '../../app';
import { RecordSearch } from '../../components/lists/recordSearch';
import '../../components/workOrderRow/workOrderRow';
import type { WorkOrder } from '../../services/records';

async function readWorkOrders(text: string, offset: number, size: number): Promise<WorkOrder[]> {
  return (await App.getService('work-order-rest').getWorkOrders(text, offset, size)).items;
}

export default class WorkOrderSearch extends RecordSearch<'workOrder'> {
  readonly workOrderSearchValue = this.searchValue;

  constructor() {
    super({
      name: 'workOrder',
      details: 'routingTaskSearch',
      row: 'work-order-row',
      fieldLabel: 'workOrderSearchInput',
      listLabel: 'workOrdersList',
      nothing: 'noWorkOrders',
      read: readWorkOrders,
      // Its status follows from the states of its tasks.
      reread: async ({ id, name }) => (await readWorkOrders(name, 0, 15)).find((order) => order.id === id),
    });
  }
}
