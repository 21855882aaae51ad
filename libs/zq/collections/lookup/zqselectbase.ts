/** What fields are built on that offer the rows of a data provider. */
export { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
export { LovDropdown } from './lov-dropdown';
export { LovMainField } from './lov-main-field';
export { AbstractLovBase } from './lov-query';
export { LovUtils } from './lov-utils';
