import App from '../../app';
import { RecordSearch } from '../../components/details/recordSearch';

export default class WorkOrderSearch extends RecordSearch<'workOrder'> {
  readonly workOrderSearchValue = this.searchValue;

  constructor() {
    super({
      name: 'workOrder',
      details: 'routingTaskSearch',
      nothing: 'noWorkOrders',
      read: async (text, offset, size) =>
        (await App.getService('work-order-rest').getWorkOrders(text, offset, size)).items,
    });
  }
}
