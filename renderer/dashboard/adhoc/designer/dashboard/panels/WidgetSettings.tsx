/*
 * Shows the settings of the selected widgets. PlaceFields serves one widget or several and changes
 * position and size through the canvas; TabList and OwnSettings appear for a single widget.
 * OwnSettings hosts a SettingsPanel that builds its own DOM: it reads the current chart through a
 * callback, sends edits back as a new board configuration, and asks pickFor which parts of the
 * schema to offer. Widgets with an adHocSource get a much shorter selection than others.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { SchemaBlock } from '../../../../../charts/core/definition/ChartDefinition';
import { APPEARANCE_VERSION_THEME, BI_TAB_CONTAINER_TYPE } from '../../../../../contracts/dashboard';
import { NumberInput } from '../../../../../shell/ui/form/NumberInput';
import type { CanvasSelection } from '../../../../canvas/contracts';
import { boundsOf, boxOf } from '../../../../canvas/edits/place';
import type { replaceWidget } from '../../../../canvas/edits/replace';
import { SettingsPanel } from '../../../../chart-designer/settings/SettingsPanel';
import { isFilterWidget } from '../../../filters/targets';
import type { Board } from '../Board';
import { contextOf } from './context';
import { useThemeOf } from './PageSettings';
import { TabList } from './TabList';

interface WidgetSettingsProps {
  board: Board;
  selection: CanvasSelection;
}

/** What can be set of the selected widgets: of several, where they stand and how large they are. */
export function WidgetSettings({ board, selection }: WidgetSettingsProps) {
  const view = selection.ids.length === 1 ? board.canvas.getControl(selection.ids[0]!) : null;
  return (
    <>
      <PlaceFields board={board} selection={selection} />
      {view?.type === BI_TAB_CONTAINER_TYPE && <TabList board={board} id={view.chartId} />}
      {view && <OwnSettings board={board} id={view.chartId} />}
    </>
  );
}

const FIELDS = ['x', 'y', 'width', 'height', 'rotate'] as const;

function PlaceFields({ board, selection: { ids } }: WidgetSettingsProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  const boxes = ids.map((id) => boxOf(board.config.layout.items[id]));
  // Several widgets are described by the box around them all. For those, just width and height can
  // be edited.
  const shown = boxes.length === 1 ? boxes[0]! : boundsOf(boxes);
  const isLocked = board.canvas.getSelectionLockState();
  const store = (field: (typeof FIELDS)[number], value: number) => {
    // The comparison uses the rounded number on display. A widget at 10.4 shows 10, and confirming
    // 10 leaves it at 10.4 instead of moving it.
    if (Math.round(shown[field]) === value) return;
    board.run(() => board.canvas.updateSelectedLayout({ [field]: value }), `place ${field} ${ids.join()}`);
  };
  return (
    <section className="yqt-adhoc-board-place" aria-label={t('place')}>
      {FIELDS.map((field) => (
        <LateNumber
          key={field}
          label={t(`places.${field}`)}
          value={Math.round(shown[field])}
          disabled={isLocked || (ids.length > 1 && field !== 'width' && field !== 'height')}
          onChange={(value) => store(field, value)}
        />
      ))}
    </section>
  );
}

interface LateNumberProps {
  label: string;
  value: number;
  disabled: boolean;
  onChange(value: number): void;
}

/** A number that counts when it is left: half of one would move the widget about. */
function LateNumber({ label, value, disabled, onChange }: LateNumberProps) {
  // Undefined means nothing is being typed, so the outer value shows; null means the field has
  // been emptied. Both count as no number in settle, so leaving an empty field restores the old
  // value.
  const [typed, setTyped] = useState<number | null>();
  const settle = () => {
    if (typeof typed === 'number') onChange(typed);
    // Resetting also keeps Enter from counting twice: when the field is left later, there is
    // nothing typed any more.
    setTyped(undefined);
  };
  return (
    <NumberInput
      size="small"
      controls={false}
      prefix={label}
      aria-label={label}
      disabled={disabled}
      value={typed === undefined ? value : typed}
      onChange={setTyped}
      onBlur={settle}
      onPressEnter={settle}
    />
  );
}

/**
 * A component has its chart from its own page: here it gets what belongs to the dashboard. Its frame does where a theme
 * lies over that of the page.
 */
const OF_COMPONENTS: Readonly<Record<string, Readonly<Record<string, RegExp>>>> = {
  container: { title: /^(show|textAlign)$/, titleStyle: /^(?!height$)/, style: /./ },
  dynamic: { autoRefresh: /./ },
};

/** What a filter does is set in its dialog, and its name is the title beside it. Tabs have a list of their own. */
const LEFT_OUT = ['filterEffect', 'chartTitle'];

/** Whether readers see the tooltip of the component; all else about it is set on the component's page. */
const hoverOf = (schema: readonly SchemaBlock[]): SchemaBlock[] =>
  schema.flatMap((block) => {
    // The block is kept with its 'show' switch alone, renamed so that it edits showContent. A
    // tooltip block without such a switch is dropped, like blocks of other kinds.
    const shown = block.key === 'tooltip' && block.children?.find(({ key }) => key === 'show');
    return shown ? [{ ...block, children: [{ ...shown, key: 'showContent' }] }] : [];
  });

const hasTheme = ({ config }: Board): boolean => config.appearanceVersion === APPEARANCE_VERSION_THEME;

function pickFor(board: Board, id: string) {
  const { chart } = board.canvas.getControl(id)!;
  const isPlaced = chart.extensions.adHocSource !== undefined;
  return (part: string, schema: SchemaBlock[]): SchemaBlock[] => {
    if (isPlaced && part === 'chart') return hoverOf(schema);
    if (isPlaced) {
      // Parts that the table does not name offer nothing, and the container part offers nothing
      // either unless the board has the newer appearance version.
      const offered = part === 'container' && !hasTheme(board) ? {} : (OF_COMPONENTS[part] ?? {});
      return schema.flatMap((block) => {
        // Blocks are matched by key, then their children by the pattern. Under 'title' just show
        // and textAlign remain, while 'titleStyle' keeps all but height.
        const keys = offered[block.key ?? ''];
        return keys ? [{ ...block, children: block.children?.filter(({ key = '' }) => keys.test(key)) }] : [];
      });
    }
    // Other widgets keep their schema apart from the blocks left out. The tab items are removed
    // from biTabConfig because TabList edits them.
    return schema
      .filter(({ key = '' }) => !LEFT_OUT.includes(key))
      .map((block) =>
        block.key === 'biTabConfig'
          ? { ...block, children: block.children?.filter(({ key }) => key !== 'items') }
          : block,
      );
  };
}

function OwnSettings({ board, id }: { board: Board; id: string }) {
  const place = useRef<HTMLDivElement>(null);
  const panel = useRef<SettingsPanel>(undefined);
  useEffect(() => {
    const { chart } = board.canvas.getControl(id)!;
    // The 'dynamic' part is offered just for widgets that have an adHocSource and are not filters.
    const own = new SettingsPanel(
      {
        context: contextOf(board, id),
        // The chart is looked up at each call, since edits put a new object in its place and the
        // one read above would grow stale. The config in edit is read late for the same reason.
        chart: () => board.canvas.getControl(id)!.chart,
        edit: (next, key) => {
          const { config } = board;
          board.edit({ kind: 'controlUpdate', chartIds: [id] }, withWidget(config, next), `${id} ${key}`);
        },
        pick: pickFor(board, id),
      },
      isFilterWidget(chart) || !chart.extensions.adHocSource ? ['style'] : ['style', 'dynamic'],
    );
    place.current!.append(own.el.el);
    panel.current = own;
    return () => {
      own.destroy();
      panel.current = undefined;
    };
  }, [board, id]);
  useEffect(() => {
    // The selection can outlast its widget for a render, for example after a deletion, and the
    // panel's callbacks expect the widget to exist.
    if (board.canvas.getControl(id)) panel.current?.update();
  });
  useThemeOf(place);
  return <div ref={place} className="yqt-adhoc-board-form" />;
}

/**
 * Puts the new chart in the place of the one with the same id and copies the rest by reference. If
 * no id matches, the charts stay as they were.
 */
const withWidget = (config: Board['config'], next: Parameters<typeof replaceWidget>[1]) => ({
  ...config,
  charts: config.charts.map((chart) => (chart.id === next.id ? next : chart)),
});
