/*
 * Draws the bar above a form and prints the form from it. The usual button and toolbars drawn by
 * the page share one `operations` object, so both print the same way. Printing takes a snapshot of
 * the form, puts the shown values in it, waits for the display names, builds an HTML page as text
 * and hands its parts to a print frame.
 */
import { PrinterOutlined } from '@ant-design/icons';
import { Button, Flex, Tooltip } from 'antd';
import { Fragment, type ReactNode } from 'react';
import { cleanPaper } from '../../../kernel/html/cleanHtml';
import { readMarkup } from '../../../kernel/html/markup';
import { recordOf } from '../../../kernel/records';
import { printFrame } from '../../../platform/output/printFrame';
import { h } from '../../../widgets/base/h';
import { useRenderContext } from '../context';
import type { FormInstance } from '../formInstance';
import { useDisplayNames, useNamesToKeep } from '../useDisplayNames';
import { type FormPlatform, useFormPlatform } from '../useFormPlatform';
import { buildPrintDocument, type FormSnapshot, type PrintConfig } from './printDocument';

/** What a page that draws its own toolbar gets. */
export interface ToolbarOperations {
  print(config?: PrintConfig): Promise<void>;
  getFormSnapshot(): FormSnapshot;
}

interface ToolbarSettings {
  visible?: boolean;
  render?(operations: ToolbarOperations): ReactNode;
  /** "print" is the usual button. */
  actions?: ReactNode[];
  extra?: ReactNode;
  printConfig?: PrintConfig;
}

export type ToolbarSetting = boolean | ToolbarSettings | ((operations: ToolbarOperations) => ReactNode);

interface PrintToolbarProps {
  form: FormInstance;
  toolbar: ToolbarSetting;
  platform?: FormPlatform;
}

/**
 * The frame takes title, styles and content apart, so the first two are read out of the page text
 * before the cleaned rest is parsed into a detached `div`. The frame's result isn't waited for.
 */
function printDocument(text: string): void {
  const head = readMarkup(text, (page) => ({
    title: page.querySelector('title')?.textContent,
    css: [...page.querySelectorAll('style')].map((style) => style.textContent).join(''),
  }));
  void printFrame({ ...head, content: h('div').html(cleanPaper(text)).el.childNodes, isPictures: true });
}

/** The bar above a form. */
export function PrintToolbar({ form, toolbar, platform }: PrintToolbarProps) {
  const { engine, t } = useRenderContext();
  const namesToKeep = useNamesToKeep(useDisplayNames());
  const isPhone = useFormPlatform({ platform: platform ?? 'auto' }) === 'mobile';
  const settings: ToolbarSettings = recordOf(toolbar);
  const operations: ToolbarOperations = {
    getFormSnapshot: () => form.getFormSnapshot(),
    // The snapshot is taken at the call, before the names are awaited, so later edits don't swap
    // it. If the names fail to load, nothing prints, yet the promise still resolves.
    print: async (config) => {
      // In a table, some rows may hide what others show.
      const shown = { ...form.getFormSnapshot(), values: engine.shownValues() };
      const names = await namesToKeep(shown.schema).catch(() => undefined); // the HTTP client tells of it
      // Later spreads win: the call's own config beats the toolbar's, which beats the loaded
      // names. The merge is shallow, so a map given in a config replaces the loaded one whole.
      if (names) printDocument(buildPrintDocument(shown, { ...names, ...settings.printConfig, ...config }));
    },
  };
  const render = typeof toolbar === 'function' ? toolbar : settings.render;
  // This return must stay below the hooks, which React needs in the same order on each render. It
  // also comes before `render`, so `visible: false` hides a bar the page draws itself.
  if (settings.visible === false) return null;
  if (render) return <div className="fr-toolbar">{render(operations)}</div>;
  const button = (
    <Tooltip title={t('print')}>
      <Button
        size={isPhone ? 'small' : 'middle'}
        icon={<PrinterOutlined />}
        aria-label={t('print')}
        onClick={() => void operations.print()}
      >
        {!isPhone && t('print')}
      </Button>
    </Tooltip>
  );
  // Without `actions` there is just the print button; an empty list leaves only `extra`.
  return (
    <Flex className="fr-toolbar" gap={isPhone ? 4 : 8}>
      {(settings.actions ?? ['print']).map((action, place) => (
        <Fragment key={place}>{action === 'print' ? button : action}</Fragment>
      ))}
      {settings.extra}
    </Flex>
  );
}
