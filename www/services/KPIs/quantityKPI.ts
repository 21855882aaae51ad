import { TotalCountKPI } from './totalCountKPI';

export class QuantityKPI extends TotalCountKPI {
  constructor() {
    super({ id: 'quantity', style: 'metric-purple-blue', tooltip: 'quantityTip', color: '#606bad' });
  }
}
