import { FeishuBitableResourcesDrawer, KingdeeFieldsDrawer } from '../../data';
import type { Id } from '../../services/agent/request';

const DRAWERS = { kingdee: KingdeeFieldsDrawer, feishu: FeishuBitableResourcesDrawer };

/** Whether there is more to show of a connector than its tools. */
export const hasResources = (type: string | undefined): boolean => Object.hasOwn(DRAWERS, type ?? '');

interface ResourceDrawerProps {
  /** The drawer is open while there is one. */
  connector?: { id: Id; name?: string; type: string };
  onClose(): void;
}

/** What a connector reaches in the application behind it. */
export function ResourceDrawer({ connector, onClose }: ResourceDrawerProps) {
  return Object.entries(DRAWERS).map(([type, Drawer]) => (
    <Drawer key={type} open={connector?.type === type} connector={connector} onClose={onClose} />
  ));
}
