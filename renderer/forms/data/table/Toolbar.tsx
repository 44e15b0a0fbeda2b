/*
 * Draws the bar above the records table, with controls for finding records and tools that act on
 * the table or the form. Which of them appear depends on the user's rights, the screen, whether
 * the table serves as a picker and whether its records are given. The keyword and the fields to
 * search both go through the table's find, each sending only its own part. Export runs inside its
 * own button, which shows the progress and stops the run on a second click.
 */
import {
  AuditOutlined,
  ColumnHeightOutlined,
  ExportOutlined,
  ImportOutlined,
  PlusOutlined,
  ReloadOutlined,
  RobotOutlined,
} from '@ant-design/icons';
import { Button, Progress, Tooltip } from 'antd';
import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AVAILABLE_DENSITIES, normalizeRowHeightMode, type RowHeightMode } from '../../../shell/core/theme';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { ColumnSettingsPopover } from '../../../shell/ui/list/ColumnSettingsPopover';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import { useCompleteNames } from '../../../shell/ui/organisation/SharedDataProvider';
import { useNamesToKeep } from '../../render/useDisplayNames';
import { getAiSettings } from '../../settings/records';
import type { useItemPermission } from '../itemPermission';
import type { FillCount } from '../model/fillCounts';
import { exportRecords } from './exportRecords';
import { FilterPanel, fullTitle } from './FilterPanel';
import { useRecordsTable, useTable } from './RecordsTable';
import type { RenderTableProps } from './RenderTable';
import { GroupPanel, SortPanel } from './SortPanel';
import { useNames } from './useNames';
import { useRecordActions } from './useRecordActions';

interface ToolbarProps extends Pick<RenderTableProps, 'picker' | 'actionMode' | 'onOpenAiAssistant'> {
  can: ReturnType<typeof useItemPermission>['can'];
  counts: ReadonlyMap<string, FillCount>;
  chooser: ComponentProps<typeof ColumnSettingsPopover>;
  density: RowHeightMode;
  onDensity(density: RowHeightMode): void;
  isPhone: boolean;
}

export function Toolbar(props: ToolbarProps) {
  const { can, counts, chooser, density, onDensity, picker, isPhone, onOpenAiAssistant } = props;
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const table = useRecordsTable();
  const completeNames = useCompleteNames();
  const schema = useTable((state) => state.schema);
  const { canUseSimpleApproval } = useRecordActions();
  // When set, the whole group of find controls is left out, and so are export and import.
  // Refreshing, column settings and adding don't depend on it.
  const isGiven = table.isGiven;
  // Until the schema is there the assistant stays hidden. Because the condition is kept in a
  // constant, TypeScript also knows inside the buttons below that onOpenAiAssistant is defined.
  // The audit button needs simple approval on top of this.
  const showsAssistant =
    !picker && !isPhone && onOpenAiAssistant && schema && getAiSettings(schema).fill.desktopEnabled;
  return (
    <header className="yqt-records-toolbar">
      {!isGiven && (
        <div className="yqt-records-find">
          <Search />
          {!isPhone && <SearchScope />}
          <FilterPanel counts={counts} />
          <SortPanel />
          {!isPhone && <GroupPanel />}
        </div>
      )}
      <div className="yqt-records-tools">
        <Tooltip title={t('common:shuaxin')}>
          <Button
            type="text"
            icon={<ReloadOutlined />}
            aria-label={t('common:shuaxin')}
            onClick={() => {
              // Names and records are loaded side by side and neither waits for the other, so
              // records are refreshed even if the names fail. The catch keeps that failure from
              // becoming an unhandled rejection.
              void completeNames().catch(() => undefined); // the HTTP client tells of it
              void table.refresh();
            }}
          />
        </Tooltip>
        {!isPhone && (
          <ChoiceMenu
            menu={{
              selectable: true,
              selectedKeys: [density],
              items: ([...AVAILABLE_DENSITIES, 'auto'] as const).map((key) => ({
                key,
                label: key === 'auto' ? t('autoHeight') : t(`common:midu.${key}`),
              })),
              // The menu gives back its key as a plain string, which has to be turned into a
              // RowHeightMode again.
              onClick: ({ key }) => onDensity(normalizeRowHeightMode(key)),
            }}
          >
            <Button type="text" icon={<ColumnHeightOutlined />} aria-label={t('common:midu.mingcheng')} />
          </ChoiceMenu>
        )}
        <ColumnSettingsPopover
          {...chooser}
          buttonText={null}
          buttonProps={{ 'aria-label': t('common:table.columnSettings') }}
        />
        {!picker && !isPhone && can('export') && !isGiven && <ExportButton />}
        {!picker && !isPhone && can('import') && !isGiven && (
          <Tooltip title={t('import.title')}>
            <Button
              type="text"
              icon={<ImportOutlined />}
              aria-label={t('import.title')}
              onClick={() => table.setImporting(true)}
            />
          </Tooltip>
        )}
        {showsAssistant && canUseSimpleApproval && (
          <Button icon={<AuditOutlined />} onClick={() => onOpenAiAssistant('audit')}>
            {t('assistant.audit.label')}
          </Button>
        )}
        {showsAssistant && (
          <Button icon={<RobotOutlined />} onClick={() => onOpenAiAssistant('fill')}>
            {t('assistant.fill.label')}
          </Button>
        )}
        {!picker && can('add') && (
          <Button type="primary" icon={<PlusOutlined />} onClick={() => table.edit()}>
            {t('common:xinzeng')}
          </Button>
        )}
      </div>
    </header>
  );
}

/**
 * Pause after the last input before a search starts. Calls at 0, 100 and 200 ms lead to a single
 * search at 500 ms, with the last keyword.
 */
const TYPING_MS = 300;

function Search() {
  const { t } = useTranslation('pages/formRecords');
  const table = useRecordsTable();
  // Kept in a ref, as the timer must outlast renders without causing any. The initial 0 stands for
  // no timer, and clearing it does nothing.
  const timer = useRef(0);
  // A search still waiting is dropped on unmount, so the table isn't queried for a search box that
  // is gone.
  useEffect(() => () => clearTimeout(timer.current), []);
  return (
    <SearchFilter
      placeholder={t('search')}
      onSearch={(keyword) => {
        clearTimeout(timer.current);
        timer.current = window.setTimeout(() => void table.find({ keyword }), TYPING_MS);
      }}
    />
  );
}

/** The fields in which the keyword is looked for. */
function SearchScope() {
  const { t } = useTranslation('pages/formRecords');
  const table = useRecordsTable();
  const fields = useTable((state) => state.fields);
  const { searchFields } = useTable((state) => state.searchState);
  // No field chosen means searching everywhere, so the mode follows from the list: two keys give
  // "fields", an empty list gives "all". Both go out in one call and can't contradict each other.
  // Resetting takes the same way with an empty list.
  const choose = (keys: string[]) =>
    void table.find({ searchFields: keys, searchMode: keys.length ? 'fields' : 'all' });
  return (
    <ColumnSettingsPopover
      title={t('searchIn.title')}
      buttonText={searchFields.length ? t('searchIn.some', { count: searchFields.length }) : t('searchIn.all')}
      value={searchFields}
      options={fields
        .filter(({ isSystem }) => !isSystem)
        .map((field) => ({ value: field.path, label: fullTitle(field) }))}
      onChange={choose}
      onReset={() => choose([])}
      placement="bottomLeft"
      buttonProps={{ icon: null }}
    />
  );
}

/**
 * How long the button stays in its running state after a success or a failure.
 */
const SHOWN_AFTER_MS = 500;

function ExportButton() {
  const { t } = useTranslation('pages/formRecords');
  const message = useMessage();
  const table = useRecordsTable();
  const schema = useTable((state) => state.schema);
  const fields = useTable((state) => state.fields);
  const name = useTable((state) => state.name);
  const namesToKeep = useNamesToKeep(useNames());
  const [progress, setProgress] = useState(0);
  // The controller of the latest run, shared by the stop click and the unmount effect below, which
  // ends an export when the button goes away.
  const stopping = useRef<AbortController>(undefined);
  useEffect(() => () => stopping.current?.abort(), []);
  // The controller is stored before the first await, so the button can stop the run while names
  // are still loading. Such a stop takes effect in exportRecords, which is given the signal.
  const [isExporting, run] = useSingleRun(async () => {
    const controller = new AbortController();
    const { signal } = controller;
    stopping.current = controller;
    // Without a schema or a form id there is nothing to read, and the run ends without a message.
    if (!schema || table.formId === undefined) return;
    // If the names can't be loaded, the export is given up with a message before any record is
    // read.
    const names = await namesToKeep(schema).catch(() => undefined);
    if (!names) return void message.error(t('namesFailed'));
    try {
      const fileName = schema.title || name || t('export.fileName');
      await exportRecords({ formId: table.formId, schema, fields, names, fileName, signal, onProgress: setProgress });
      message.success(t('export.done'));
    } catch (failure) {
      // Stopping makes exportRecords fail as well. The signal tells the two cases apart, so a stop
      // gets a plain notice and only real failures are logged and shown as errors.
      if (signal.aborted) return void message.info(t('export.stopped'));
      console.error(failure);
      message.error(t('export.failed'));
    }
    // Holds back the end of the run, so that the ring doesn't vanish at the very moment of
    // finishing. A stopped run has returned before this line and ends at once.
    await new Promise((resolve) => setTimeout(resolve, SHOWN_AFTER_MS));
  });
  // Leaving would unmount this button and so abort the export, hence the question while a run is
  // going on.
  useUnsavedChanges(isExporting, {
    title: t('export.leave'),
    content: t('export.leaveNote'),
    okText: t('export.stop'),
  });
  const label = t(isExporting ? 'export.stop' : 'export.title');
  return (
    <Tooltip title={label}>
      <Button
        type="text"
        icon={
          isExporting ? <Progress type="circle" size={16} percent={progress} showInfo={false} /> : <ExportOutlined />
        }
        aria-label={label}
        aria-busy={isExporting}
        onClick={() => (isExporting ? stopping.current?.abort() : void run())}
      />
    </Tooltip>
  );
}
