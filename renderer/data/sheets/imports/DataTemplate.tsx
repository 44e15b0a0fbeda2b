/*
 * Lets the user tick templates, grouped by software, give each group a connection and choose a
 * folder for the new sheets. The outer component only decides when the dialog's state starts
 * afresh; the inner one loads the catalogue and the connections and holds the choices. Search
 * narrows what is drawn, while ticks and connections are kept by id apart from it. Confirming
 * turns them into the import's request, and the dialog closes unless the caller refuses or fails.
 */
import { Checkbox, Collapse, Empty, Select, Spin } from 'antd';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { getSheetTemplates, type TemplateImport } from '../../../services/datasheet';
import { type DatasourceSummary, getDatasource } from '../../../services/datasource';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { FolderSelect } from '../../../shell/ui/resource/FolderSelect';
import type { ImportDialogProps } from './DataFileImport';
import { connectionsFor, importInfo, type ShownGroup, templateGroups } from './templates';
import './imports.css';

type TemplateProps = ImportDialogProps<TemplateImport>;

/** Makes data sheets from templates for the software whose data a database holds. */
export function DataTemplate({ open, ...dialog }: TemplateProps) {
  const [count, setCount] = useState(0);
  const [wasOpen, setWasOpen] = useState(open);
  // State is set while rendering, so React renders again with the new key before it draws the
  // dialog. The comparison ends this after one pass. The key changes on opening only, so a dialog
  // that is closing keeps its contents.
  if (wasOpen !== open) {
    setWasOpen(open);
    if (open) setCount(count + 1); // each opening begins anew
  }
  return <TemplateDialog key={count} open={open} {...dialog} />;
}

function TemplateDialog({ open, tree, folder: firstFolder, onConfirm, onCancel }: TemplateProps) {
  const { t } = useTranslation('pages/dataAsset');
  const message = useMessage();
  const catalogue = useLoaded(open ? 'templates' : undefined, getSheetTemplates);
  const groups = useMemo(() => templateGroups(catalogue.value?.datadicts), [catalogue.value]);
  const [connections, setConnections] = useState<DatasourceSummary[]>([]);
  // The ids contain positions in the catalogue, so ticks and connections fit only the catalogue
  // from which they were made.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set());
  // By group id. A group with no entry and one whose select was cleared are alike: `importInfo`
  // sends an empty datasource for both.
  const [sources, setSources] = useState<Record<string, Id | undefined>>({});
  // The first folder is read on mounting only; the new key at each opening is what lets a changed
  // one through.
  const [folder, setFolder] = useState(firstFolder);
  const [search, setSearch] = useState('');

  useEffect(() => {
    if (!open) return undefined;
    // Set to false when the dialog closes or the effect runs again, so a late answer neither
    // replaces the connections nor shows an error.
    let isCurrent = true;
    getDatasource().then(
      (list) => isCurrent && setConnections(list),
      () => isCurrent && message.error(t('huoqushujuyuanliebiaoshibai')),
    );
    return () => {
      isCurrent = false;
    };
  }, [open, message, t]);

  async function confirm(): Promise<void> {
    if (!chosen.size) return void message.warning(t('qingxuanzhishaoyigemoban'));
    // Compared with undefined rather than tested for truth, so an id of 0 would count as a folder.
    if (folder === undefined) return void message.warning(t('qingxuanzewenjianjia'));
    try {
      // Takes `groups`, not `shown`: templates that were ticked and then hidden by a search are
      // imported too.
      if ((await onConfirm({ info: importInfo(groups, chosen, sources), folder })) !== false) onCancel();
    } catch {
      // the HTTP client has told the user, and the choice is still there
    }
  }

  const wanted = search.trim().toLowerCase();
  const shown = groups
    .map((group) => {
      // A match in the title keeps the whole group; otherwise only matching templates remain. With
      // a group MySQL of `orders` and `stock`, searching `sql` shows both, and `sto` shows `stock`
      // alone. Groups left without templates drop out below.
      const isWhole = !wanted || group.title.toLowerCase().includes(wanted);
      return { ...group, items: group.items.filter(({ name }) => isWhole || name.toLowerCase().includes(wanted)) };
    })
    .filter(({ items }) => items.length);

  const header = (group: ShownGroup) => {
    // The group given here is already narrowed by the search, so the number covers the ticked
    // templates that are visible.
    const count = group.items.filter(({ id }) => chosen.has(id)).length;
    return `${group.title}${count ? ` (${count})` : ''}`;
  };
  // The checkbox group reports all its ticked ids, not the one that changed, so the ids of its
  // visible items are taken out and the reported ones put in. Ids of other groups and of templates
  // hidden by the search stay. With a1, a2 and b1 chosen and only a1 visible in its group,
  // unticking a1 leaves a2 and b1.
  const toggle = (ids: string[], group: ShownGroup) =>
    setChosen(new Set([...[...chosen].filter((id) => !group.items.some((item) => item.id === id)), ...ids]));

  return (
    <BasicModal open={open} title={t('new.templates')} width={640} onOk={confirm} onCancel={onCancel}>
      <div className="yqt-template-import">
        <SearchFilter placeholder={t('imports.searchTemplates')} onSearch={setSearch} />
        {catalogue.loading && !catalogue.value && <Spin className="yqt-data-spin" />}
        {!catalogue.loading && !shown.length && (
          <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('imports.noTemplates')} />
        )}
        {shown.length > 0 && (
          <Collapse
            defaultActiveKey={shown.map(({ id }) => id)}
            items={shown.map((group) => ({
              key: group.id,
              label: header(group),
              extra: group.update_time,
              children: (
                <>
                  <Checkbox.Group
                    value={group.items.flatMap(({ id }) => (chosen.has(id) ? [id] : []))}
                    options={group.items.map(({ id, name }) => ({ value: id, label: name }))}
                    onChange={(ids) => toggle(ids, group)}
                  />
                  <Select
                    allowClear
                    placeholder={t('imports.connection')}
                    aria-label={`${group.title} ${t('imports.connection')}`}
                    notFoundContent={t('imports.noConnection', { software: group.title })}
                    value={sources[group.id]}
                    options={connectionsFor(group.title, connections)}
                    onChange={(id: Id | undefined) => setSources({ ...sources, [group.id]: id })}
                  />
                </>
              ),
            }))}
          />
        )}
        <div className="yqt-template-folder">
          {t('imports.folder')}
          <FolderSelect tree={tree} value={folder} onChange={setFolder} />
        </div>
      </div>
    </BasicModal>
  );
}
