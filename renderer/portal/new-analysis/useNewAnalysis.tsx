/*
 * Offers the menu entries for new reports and keeps the dialog that creates them. Rights and
 * available designers are boiled down to one list of kinds, which filters the menu and also limits
 * what the dialog offers. Once a report is saved, its kind and id become the designer's address
 * that the page receives.
 */
import type { MenuProps } from 'antd';
import { useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import type { ReportRecord } from '../../services/bi';
import type { ResourceNode } from '../../shell/ui/resource/resourceNode';
import { designerOf } from '../my-analysis/designers';
import { useReportRights } from '../reportRights';
import { CreatedReport, type CreatedReportHandle } from './CreatedReport';
import { KINDS } from './newReport';

interface NewAnalysis {
  tree: readonly ResourceNode[];
  folder: Id;
  /** Gets the address at which the new report is designed. */
  onCreated(report: ReportRecord, designer: string): unknown;
}

const MENU = [1, 2] as const;
const NAMES = { 1: 'filter.5', 2: 'filter.6' } as const;

/** The choices of new reports, and the dialog behind them. A kind can be chosen once this client can design it. */
export function useNewAnalysis({ tree, folder, onCreated }: NewAnalysis) {
  const { t } = useTranslation('pages/analysis');
  const { mayDo } = useReportRights();
  const dialog = useRef<CreatedReportHandle>(null);
  // Only whether an address comes back matters here, so no real id is needed. The routes are
  // looked up again when mayDo changes.
  const kinds = useMemo(
    () => Object.values(KINDS).flatMap((all) => all.filter((kind) => mayDo('add', kind) && designerOf(kind, ''))),
    [mayDo],
  );
  // An entry stays as long as one of its kinds is left: entry 1 appears even if html is the only
  // kind that can be made.
  const items: NonNullable<MenuProps['items']> = MENU.filter((entry) =>
    KINDS[entry].some((kind) => kinds.includes(kind)),
  ).map((entry) => ({
    key: String(entry),
    label: t(NAMES[entry]),
    onClick: () => dialog.current?.open(entry),
  }));
  // The address can be taken as present, because the dialog offers only kinds for which designerOf
  // has already found one.
  return {
    items,
    dialog: (
      <CreatedReport
        ref={dialog}
        kinds={kinds}
        tree={tree}
        folder={folder}
        onCreated={(report, kind) => onCreated(report, designerOf(kind, report.id)!)}
      />
    ),
  };
}
