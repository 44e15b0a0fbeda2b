/*
 * Builds the menu entries for new reports and the dialog they open, for a page to place where it
 * likes. An entry calls the dialog through its ref, and the dialog reports back through onCreated.
 */
import type { MenuProps } from 'antd';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { useReportRights } from '../reportRights';
import { analysisDialogs, type CreateHandle } from './dialogs';

interface NewAnalysis {
  folder?: Id;
  onCreated(): unknown;
}

/** The choices of new reports, and the dialog behind them. There are none before the dialog exists. */
export function useNewAnalysis({ folder, onCreated }: NewAnalysis) {
  const { t } = useTranslation('pages/analysis');
  const { mayDo } = useReportRights();
  const dialog = useRef<CreateHandle>(null);
  const { Create } = analysisDialogs;
  // Gives a list of one entry or none, so that the results can be spread. Kind 1 is labelled by
  // "filter.5", kind 2 by "filter.6".
  const choice = (kind: 1 | 2, mayAdd: boolean) =>
    mayAdd ? [{ key: String(kind), label: t(`filter.${kind + 4}`), onClick: () => dialog.current?.open(kind) }] : [];
  // One right is enough for the first entry: to add dashboards or ad-hoc analyses.
  const items: NonNullable<MenuProps['items']> = Create
    ? [...choice(1, mayDo('add', 'dashboard') || mayDo('add', 'adHoc')), ...choice(2, mayDo('add', 'spreadsheet'))]
    : [];
  return { items, dialog: Create && <Create ref={dialog} folder={folder} onCreated={() => void onCreated()} /> };
}
