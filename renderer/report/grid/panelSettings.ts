import type { Id } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';

export interface PanelSettings {
  isOpen?: boolean;
  /** 1: above the sheet; 2: beside it. */
  position?: Id;
  defaultUnfold?: boolean;
  /** 1: a panel of its own; 2: a dialog of the toolbar; 3: the toolbar of a phone. */
  queryStyle?: Id;
  defaultOpen?: boolean;
  initLoad?: boolean;
}

const DEFAULTS: PanelSettings = {
  isOpen: false,
  position: '1',
  defaultUnfold: true,
  queryStyle: '2',
  defaultOpen: false,
  initLoad: true,
};

interface PanelOwner {
  reportConfig?: unknown;
  browserType?: string;
  sheetType?: string;
}

/** How the query panel of a report shows. The first sheet's template has the settings of the whole report. */
export function showPanel(owner?: PanelOwner): PanelSettings {
  const template = Array.isArray(owner?.reportConfig) ? owner.reportConfig[0] : undefined;
  const styles = template?.SheetData?.paramsConfig?.panelStyles;
  const isStored = owner?.sheetType !== 'design' && isRecord(styles);
  const { isOpen, position, defaultUnfold, queryStyle, defaultOpen, initLoad }: PanelSettings = isStored
    ? styles
    : DEFAULTS;
  const isPhone = owner?.browserType === 'phone';
  return { isOpen, position, defaultUnfold, queryStyle: isPhone ? 3 : queryStyle, defaultOpen, initLoad };
}
