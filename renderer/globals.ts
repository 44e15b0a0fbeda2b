/**
 * The page globals: what scripts that come with reports and HTML pages find on `window`. Our own modules import what
 * they use.
 */
import * as React from 'react';
import type { DesignerOptions } from './contracts/designer';
import { loadOnce } from './shell/core/loadOnce';
import { pageRenderer } from './shell/core/pageRenderer';
import { setScriptGlobals } from './shell/core/scriptGlobals';
import { i18n } from './shell/core/translations';
import { loadChartEngine } from './shell/ui/charts/loadChartEngine';

/**
 * React and the renderer are on `window` as soon as this returns. For the rest it only hands over
 * a loader, so a page without such scripts doesn't wait for the libraries.
 */
export function publishPageGlobals(): void {
  Object.assign(window, { React, ReactDOM: pageRenderer });
  setScriptGlobals(loadOnce(publishScriptGlobals));
  i18n.on('languageChanged', switchEngines);
}

/**
 * Sets its names only after every import has arrived: if one fails, the promise rejects and none
 * of them is set.
 */
async function publishScriptGlobals(): Promise<void> {
  // Names and imports are matched by position alone, so a new library needs the same place in both
  // lists.
  const [
    kit,
    { DataFrame },
    { Series },
    charts,
    { drawingLibrary },
    { ZUDazavo },
    { LMFORMULAJS },
    { LMPRINTER },
    { LMDATAHANDLER },
    lodash,
    jquery,
    pubSub,
    query,
    designer,
    { ControlDesigner },
    { lMChartDesigner },
    { lmtable },
  ] = await Promise.all([
    import('./widgets'),
    import('./kernel/frame/DataFrame'),
    import('./kernel/frame/Series'),
    loadChartEngine(),
    import('./platform/drawing'),
    import('./report/grid/workbook/ZUDazavo'),
    import('./report/formula/library'),
    import('./report/output/pages/previewer'),
    import('./report/olderExpansion'),
    import('lodash'),
    import('jquery'),
    import('pubsub-js'),
    import('./query'),
    import('./query/designer'),
    import('./dashboard/chart-designer/ControlDesigner'),
    import('./dashboard/designer/engine/Designer'),
    import('./report/olderTables'),
  ]);
  // `LMUI` is a copy because the namespace object of a module can't be written to or extended.
  Object.assign(window, {
    LMUI: { ...kit },
    CustomScrollbar: kit.CustomScrollbar,
    LMDataFrame: { DataFrame, Series },
    LMChartFactory: charts.LMChartFactory,
    lmtable,
    LMThemeManager: charts.themeManager,
    lmChartLib: drawingLibrary,
    ZUDazavo,
    LMFORMULAJS,
    LMPRINTER,
    LMDATAHANDLER,
    lmSearchPanel: query.lmSearchPanel,
    lmSearchManage: designer.lmSearchManage,
    // The first argument is taken but not used; the options alone reach the designer. Being an
    // arrow function, it is called without `new`.
    controlDesigner: (_place: unknown, options: DesignerOptions) => new ControlDesigner(options),
    LMChartDesigner: lMChartDesigner,
    _: lodash.default,
    $: jquery.default,
    jQuery: jquery.default,
    lmPubSub: pubSub.default,
    // Wrapped, since `randomUUID` throws when it is called detached from `crypto`.
    lmUuidv4: () => crypto.randomUUID(),
  });
}

/** The engines keep texts of their own, and wait in `LMI18n` to hear of the page's language. */
function switchEngines(language: string): void {
  // Looked up at each change, so callbacks registered since the last one are called too. Without a
  // list there is nothing to call.
  const callbacks = window.LMI18n?._registry;
  for (const callback of Array.isArray(callbacks) ? callbacks : []) {
    // One `try` per callback: when the first of two throws, its error is logged and the second
    // still gets the language.
    try {
      callback(language);
    } catch (error) {
      console.error('[LMI18n]', error);
    }
  }
}
