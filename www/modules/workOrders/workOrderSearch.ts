/*
 * Sets up the general record search for work orders, with their texts, their row element and two
 * ways to read: page by page, or a single order anew.
 */
import App from '../../app';
import { RecordSearch } from '../../components/lists/recordSearch';
import '../../components/workOrderRow/workOrderRow';

export default class WorkOrderSearch extends RecordSearch<'workOrder'> {
  /**
   * Field initialisers run after super has returned, so the inherited searchValue exists by now.
   */
  readonly workOrderSearchValue = this.searchValue;

  constructor() {
    // Comes before super because the callbacks passed to it close over the service.
    const service = App.getService('work-order-rest');
    super({
      name: 'workOrder',
      details: 'routingTaskSearch',
      row: 'work-order-row',
      fieldLabel: 'workOrderSearchInput',
      listLabel: 'workOrdersList',
      nothing: 'noWorkOrders',
      read: async (text, offset, size) => (await service.getWorkOrders(text, offset, size)).items,
      news: 'latestWorkOrders',
      // Its status follows from the states of its tasks.
      reread: (order) => service.findWorkOrder(order),
    });
  }
}
