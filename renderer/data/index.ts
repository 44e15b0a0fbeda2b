/** What other areas use of the data pages. */
export { FeishuBitableResourcesDrawer } from './connectors/FeishuBitableResourcesDrawer';
export { KingdeeFieldsDrawer } from './connectors/KingdeeFieldsDrawer';
