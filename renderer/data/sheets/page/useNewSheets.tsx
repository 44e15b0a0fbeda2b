/*
 * Offers the ways to make data sheets as one menu button, together with the import dialogs that
 * two of its entries open. Rights, the place and the editors at hand decide which entries there
 * are. The entries either call the caller back, navigate to an editor's address, or set the one
 * state that says which dialog is open, so the two dialogs never show together. Both dialogs
 * confirm through the same steps: send the choice, tell the user, refresh the resources. The
 * caller has to render the button and the dialogs, for the button alone opens nothing visible for
 * an import.
 */
import { DownOutlined, PlusOutlined } from '@ant-design/icons';
import { Button, type MenuProps } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { Id } from '../../../contracts/widget';
import { importSheetFiles, importSheetTemplates } from '../../../services/datasheet';
import { failureText, isCalledOff } from '../../../shell/core/failures';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import type { ResourceTreeState } from '../../../shell/ui/resource/useResourceTreeState';
import { sheetEditors } from '../editors';
import { DataFileImport } from '../imports/DataFileImport';
import { DataTemplate } from '../imports/DataTemplate';
import type { SheetsPlace } from './sheetTree';
import type { SheetRights } from './useSheetRights';

interface NewSheetsOptions {
  place: SheetsPlace;
  rights: SheetRights;
  resources: ResourceTreeState;
  /** Where they are made. */
  folder: Id | undefined;
  /** Opens the editor of a new sheet. */
  onAdd(): void;
}

/** The ways to new data sheets: the button that offers them, and the dialogs of those that have one. */
export function useNewSheets(options: NewSheetsOptions): { button: ReactNode; dialogs: ReactNode } {
  const { place, resources, folder, onAdd } = options;
  const { canAdd, canImport } = options.rights;
  const { t } = useTranslation(['pages/dataAsset', 'pages/dataApplication']);
  const message = useMessage();
  const navigate = useNavigate();
  // Undefined while neither dialog is open.
  const [importing, setImporting] = useState<'templates' | 'files'>();

  // Makes the props that both dialogs share. `Choice` is inferred from `send`, so each dialog
  // keeps its own kind of choice; the comma after it keeps TSX from reading a tag.
  const importProps = <Choice,>(send: (choice: Choice) => Promise<unknown>) => ({
    tree: resources.tree,
    folder,
    async onConfirm(choice: Choice) {
      try {
        await send(choice);
        message.success(t('daoruchenggong'));
      } catch (failure) {
        // An import that was called off gives no message, but goes on to the refresh and returns
        // true like a success. Any other failure shows its text and returns false without a
        // refresh.
        if (!isCalledOff(failure)) {
          message.error(await failureText(failure));
          return false;
        }
      }
      // Awaited first, so the dialog gets its true only when the resources have been refreshed.
      await resources.refreshAll();
      return true;
    },
    onCancel: () => setImporting(undefined),
  });

  const isCentre = place === 'centre';
  const { visual } = sheetEditors;
  // A user who may only import gets two entries in the centre and none among his own sheets;
  // without entries the button is not rendered.
  const items: MenuProps['items'] = [
    ...(canAdd && sheetEditors.sheet ? [{ key: 'sheet', label: t('new.sheet'), onClick: onAdd }] : []),
    ...(canAdd && isCentre && visual
      ? [{ key: 'visual', label: t('new.visual'), onClick: () => void navigate(visual({ folder })) }]
      : []),
    ...(canImport && isCentre
      ? [
          { key: 'templates', label: t('new.templates'), onClick: () => setImporting('templates') },
          { key: 'files', label: t('new.files'), onClick: () => setImporting('files') },
        ]
      : []),
  ];

  return {
    button: items.length > 0 && (
      <ChoiceMenu placement="bottomLeft" menu={{ items }}>
        <Button type="primary" icon={<PlusOutlined />}>
          {t('pages/dataApplication:xinjianshujuji')}
          <DownOutlined />
        </Button>
      </ChoiceMenu>
    ),
    dialogs: (
      <>
        <DataTemplate open={importing === 'templates'} {...importProps(importSheetTemplates)} />
        <DataFileImport open={importing === 'files'} {...importProps(importSheetFiles)} />
      </>
    ),
  };
}
