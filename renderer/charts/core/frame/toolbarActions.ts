/*
 * Maps the numeric type of a toolbar button to its icon, its name and what it does to a widget.
 * The handlers keep no state of their own: they work on the widget's element, call hooks that the
 * widget may or may not have, or go through its `update`. Where an entry has `choices`, each menu
 * item carries a text key, and `run` gets that key back as `choice` and turns it into a number or
 * a special case.
 */
import type { CleanHtml } from '../../../kernel/html/markup';
import { captureElement } from '../../../platform/capture';
import { downloadBlob } from '../../../platform/download';
import { drawingsIn, withFineDrawings } from '../../../platform/drawing';
import { chartshow } from '../base/chartshow';
import { cssPrefix } from '../base/cssPrefix';
import { enterFullScreen } from '../base/page';
import type { TextKey } from '../definition/Block';
import type { ZoomConfig } from '../draw/zoom';
import type { Truncation } from '../options/zoom';
import { themeManager } from '../theme/ThemeManager';
import type { FrameHost } from './host';
import { ENLARGE_SVG, PICTURE_SVG, TABLE_SVG, TRUNCATE_SVG, ZOOM_SVG } from './toolbarIcons';

/** A button as a widget's settings have it. */
export interface ToolbarButton {
  /** 1 full screen, 2 as a picture, 3 as a table file, 4 fewer points, 5 zoom sliders. */
  type: number;
  text?: string;
  /**
   * One record serves two types: truncation reads `initNum` for its menu, and the zoom hook
   * receives the whole record.
   */
  CTL?: { init?: boolean; initNum?: number } & ZoomConfig;
}

/** Points of a picture for one pixel of the page. */
const SHARP = 2;

/**
 * A title of nothing but spaces falls back to the translated text too, as it is trimmed before the
 * test. " Sales " with "png" gives "Sales.png".
 */
const fileName = ({ container }: FrameHost, ending: string) =>
  `${container.title?.text?.trim() || chartshow.t('shuju')}.${ending}`;

function enlarge({ rootEl: { el } }: FrameHost): void {
  // The test is for this very element: while something else is full screen, the button still
  // enlarges its own widget.
  if (document.fullscreenElement === el) void document.exitFullscreen();
  else enterFullScreen(el);
}

async function exportPicture(widget: FrameHost): Promise<void> {
  // `themeManager` is shared, so its token is read within the widget's own theme context and not
  // directly.
  const background = widget._withThemeTokenContext(() => themeManager.tokens.surfaceBg);
  const without = [`.${cssPrefix}-chart_toolbar`];
  const { el } = widget.rootEl;
  // The capture must run inside the callback, while the drawings are fine. Both get the same
  // factor, so charts are as sharp as the picture around them.
  const picture = await withFineDrawings(drawingsIn(el), SHARP, () =>
    captureElement(el, { background, without, scale: SHARP }),
  );
  downloadBlob(picture, fileName(widget, 'png'));
}

/** Draws only so many points, or all again. */
function truncate(widget: FrameHost, truncation: Truncation): void {
  // The widget's hook hears of the choice before the update starts. A choice of 10 gives `show:
  // true` with length 10; all points give `show: false` with no length.
  widget.OUT_EXEC_TRUNCATION?.(truncation);
  const dataLimit = { show: truncation.use, dataTruncationLength: truncation.num };
  void widget.update({ extensions: { dataLimit } });
}

interface MenuItem {
  key: string;
  label: string;
}

export interface ToolbarAction {
  /** Drawn markup. */
  icon: CleanHtml;
  /** What a button is called while its author gave it no name. */
  name: TextKey;
  /** Whether widgets of this kind can do it. */
  isOffered?(widget: FrameHost): boolean;
  isActive?(widget: FrameHost): boolean;
  /** A button with choices opens a menu of them. */
  choices?(button: ToolbarButton, widget: FrameHost): MenuItem[];
  /**
   * `choice` is the key of a menu item; the table export takes an empty one to mean that nothing
   * was chosen.
   */
  run(widget: FrameHost, button: ToolbarButton, choice: string): void;
}

const ALL = 'all';

/**
 * Only an explicit `false` forbids exports; a widget without a parent, options or permissions may
 * export.
 */
const mayExport = ({ $parent }: FrameHost) => $parent?.options?.permissions?.export !== false;

export const TOOLBAR_ACTIONS: Readonly<Record<number, ToolbarAction>> = {
  1: { icon: ENLARGE_SVG, name: 'kongjianfangda', run: enlarge },
  2: {
    icon: PICTURE_SVG,
    name: 'daochutupian',
    isOffered: mayExport,
    run: (widget) => void exportPicture(widget),
  },
  3: {
    icon: TABLE_SVG,
    name: 'daochuexcel',
    isOffered: mayExport,
    // A widget without `fileKinds` gets an empty menu, and `run` then writes CSV. Kinds travel as
    // text, so even kind 0 arrives as the truthy "0" and reaches `_export`.
    choices: (_, widget) => (widget.fileKinds?.() ?? []).map(([key, label]) => ({ key: String(key), label })),
    run(widget, _, choice) {
      if (choice) void widget._export?.(Number(choice));
      else widget.toCSV(fileName(widget, 'csv'));
    },
  },
  4: {
    icon: TRUNCATE_SVG,
    name: 'jieduan',
    isOffered: ({ OUT_EXEC_TRUNCATION }) => Boolean(OUT_EXEC_TRUNCATION),
    isActive: ({ TRUNCATION_PARMAS }) => Boolean(TRUNCATION_PARMAS.use),
    choices({ CTL }) {
      // The set drops a repeated count, and the comparer sorts by number, since the default order
      // would put 10 before 5. An `initNum` of 7 gives 5, 7, 10, 20; a missing or negative one
      // gives 1, 5, 10, 20.
      const counts = [...new Set([Math.max(1, Number(CTL?.initNum) || 1), 5, 10, 20])].sort((a, b) => a - b);
      return [
        { key: ALL, label: chartshow.t('quanbu') },
        ...counts.map((count) => ({ key: String(count), label: chartshow.t('qianjixiang', { count }) })),
      ];
    },
    // `ALL` is tested before the conversion, as `Number('all')` is NaN.
    run: (widget, _, choice) => truncate(widget, choice === ALL ? { use: false } : { use: true, num: Number(choice) }),
  },
  5: {
    icon: ZOOM_SVG,
    name: 'qiepian',
    isOffered: ({ OUT_EXCE_DATA_ZOOM }) => Boolean(OUT_EXCE_DATA_ZOOM),
    isActive: ({ DATA_ZOOM }) => DATA_ZOOM,
    run: (widget, { CTL }) => widget.OUT_EXCE_DATA_ZOOM?.(CTL ?? {}),
  },
};
