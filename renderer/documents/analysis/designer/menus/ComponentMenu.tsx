/*
 * Floats a set of buttons at the corner of a chosen component and opens the dialogs that some of
 * them need. Changes go one way: a button or a dialog calls change, which closes the dialog and
 * runs a command on the node at the given position. The new attributes then come back as props.
 * Editing, facts and enlarging need the component's page and are left out when it is no longer
 * found, while title, size and removal work without it.
 */
import {
  ColumnHeightOutlined,
  DeleteOutlined,
  EditOutlined,
  EllipsisOutlined,
  EyeInvisibleOutlined,
  EyeOutlined,
  FontSizeOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import { deleteSelection } from 'prosemirror-commands';
import type { Command } from 'prosemirror-state';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocDataSet } from '../../../../contracts/workspace';
import type { ComponentPage } from '../../../../dashboard/adhoc/chart/component';
import { ChoiceMenu } from '../../../../shell/ui/menu/ChoiceMenu';
import { ToolButton } from '../../../../shell/ui/richText/tools';
import { TitleDialog } from '../../../titles/TitleDialog';
import type { DrawingContext } from '../../components/ComponentDrawing';
import type { ComponentSize } from '../../components/size';
import type { ComponentAttrs } from '../../schema';
import { setAttributes } from '../commands';
import { readTitle, writeTitle } from '../title';
import { EnlargedDialog, FactsDialog, HeightDialog } from './ComponentDialogs';
import { Floating } from './Floating';

interface ComponentMenuProps {
  anchor: Element;
  /**
   * Where the component's node stands in the document. Attribute changes are aimed at it, but
   * removal deletes the selection instead, so the component has to be the selected node while this
   * menu is shown.
   */
  position: number;
  attrs: ComponentAttrs;
  componentPages: readonly ComponentPage[];
  dataSets: readonly AdHocDataSet[];
  context: DrawingContext;
  run(command: Command): void;
  onEdit(pageId: string): void;
}

const SIZES = ['small', 'medium', 'large'] as const;
/**
 * These serve both as the menu's keys and as dialog kinds, so a chosen key can go straight into
 * the dialog state.
 */
const FACTS = ['info', 'filter', 'enlarge'] as const;
type DialogKind = 'title' | 'size' | (typeof FACTS)[number];

/** What can be done with a chosen component. */
export function ComponentMenu(props: ComponentMenuProps) {
  const { anchor, position, attrs, componentPages, dataSets, context, run, onEdit } = props;
  const { t } = useTranslation('pages/analysisDocument');
  // One state for all dialogs, so two can't be open at once; undefined means that none is.
  const [dialog, setDialog] = useState<DialogKind>();
  const { isTitleHidden, size, title } = attrs;
  // None: it is gone.
  const page = componentPages.find(({ id }) => String(id) === attrs.page);
  const close = () => setDialog(undefined);
  // Takes only the attributes that differ. The dialog is closed first, also for buttons that had
  // none open, where this does nothing.
  const change = (own: Partial<ComponentAttrs>) => {
    close();
    run(setAttributes(position, own));
  };
  // The page may be undefined here in spite of the assertion. That does no harm as long as these
  // props are spread only behind a check of page, as both uses below do.
  const about = { page: page!, title: `${title} · ${t(`dialogs.${dialog}`)}`, onClose: close };
  return (
    <>
      <Floating anchor={anchor} side="corner" label={t('component')}>
        <ToolButton label={t('editTitle')} icon={<FontSizeOutlined />} onClick={() => setDialog('title')} />
        <ToolButton
          label={t(isTitleHidden ? 'showTitle' : 'hideTitle')}
          icon={isTitleHidden ? <EyeOutlined /> : <EyeInvisibleOutlined />}
          onClick={() => change({ isTitleHidden: !isTitleHidden })}
        />
        <ChoiceMenu
          menu={{
            selectable: true,
            selectedKeys: [size],
            items: ([...SIZES, 'custom'] as const).map((key) => ({ key, label: t(`sizes.${key}`) })),
            // A named size clears the height, so no earlier custom height stays behind in the
            // attributes. 'custom' changes nothing yet: it opens the height dialog, which starts
            // from the height on screen, so a component 312.4 px high begins at 312. Size and
            // height are then saved together.
            onClick: ({ key }) =>
              key === 'custom' ? setDialog('size') : change({ size: key as ComponentSize, height: null }),
          }}
        >
          <Button type="text" size="small" icon={<ColumnHeightOutlined />} title={t('size')} aria-label={t('size')} />
        </ChoiceMenu>
        {page && <ToolButton label={t('editComponent')} icon={<EditOutlined />} onClick={() => onEdit(page.id)} />}
        {page && (
          <ChoiceMenu
            menu={{
              items: FACTS.map((key) => ({ key, label: t(`dialogs.${key}`) })),
              onClick: ({ key }) => setDialog(key as DialogKind),
            }}
          >
            <Button type="text" size="small" icon={<EllipsisOutlined />} title={t('more')} aria-label={t('more')} />
          </ChoiceMenu>
        )}
        <ToolButton label={t('remove')} icon={<DeleteOutlined />} onClick={() => run(deleteSelection)} />
      </Floating>
      {dialog === 'title' && (
        <TitleDialog editor={readTitle(attrs)} onClose={close} onSave={(edited) => change(writeTitle(attrs, edited))} />
      )}
      {dialog === 'size' && (
        <HeightDialog
          height={Math.round(anchor.getBoundingClientRect().height)}
          onClose={close}
          onSave={(height) => change({ size: 'custom', height })}
        />
      )}
      {page && (dialog === 'info' || dialog === 'filter') && (
        <FactsDialog kind={dialog} dataSets={dataSets} {...about} />
      )}
      {page && dialog === 'enlarge' && <EnlargedDialog context={context} {...about} />}
    </>
  );
}
