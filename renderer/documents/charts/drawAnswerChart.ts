import { drawInTurn } from '../../charts/core/draw/inTurn';
import { themeManager } from '../../charts/core/theme/ThemeManager';
import { createDrawing, type Drawing, drawOption } from '../../platform/drawing';
import { openFromAnswer } from '../../shell/core/writtenLinks';
import { readAnswerChart } from './chartConfig';

/** Draws a chart, and again in each theme and width. Returns what ends it. */
export function drawAnswerChart(element: HTMLElement, config: string, told: (isDrawn: boolean) => void): () => void {
  let drawing: Drawing | undefined;
  let callOff = () => {};
  const draw = () => {
    drawing?.dispose();
    try {
      const { option, links } = readAnswerChart(JSON.parse(config));
      const made = createDrawing(element, themeManager.getChartTheme());
      drawing = made;
      drawOption(made, option);
      made.on('click', 'title', ({ componentIndex }) => {
        const link = links.get(Number(componentIndex));
        if (link) openFromAnswer(link.address, link.text);
      });
      told(true);
    } catch (error) {
      console.error('[InlineChart]', error);
      told(false);
    }
  };
  // A long answer may have many: each gets a task of its own, and the page answers its user in between.
  const plan = () => {
    callOff = drawInTurn(element, draw);
  };
  plan();
  const release = themeManager.onChange(plan);
  const observer = new ResizeObserver(() => drawing?.resize());
  observer.observe(element);
  return () => {
    callOff();
    release();
    observer.disconnect();
    drawing?.dispose();
  };
}
