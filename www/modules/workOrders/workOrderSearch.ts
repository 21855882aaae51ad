import App from '../../app';
import { RecordSearch } from '../../components/details/recordSearch';
import '../../components/workOrderRow/workOrderRow';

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
      read: async (text, offset, size) =>
        (await App.getService('work-order-rest').getWorkOrders(text, offset, size)).items,
    });
  }
}
