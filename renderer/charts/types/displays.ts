import { calendarHeatmap } from './calendar';
import { clusteredYBar } from './clusteredYBar';
import { barCode, qrCode } from './codes';
import { horizontalEvent, verticalEvent } from './event';
import { flipNumber } from './flipNumber';
import { flora } from './flora';
import { indicatorCard } from './indicatorCard';
import { label } from './label';
import { parallel } from './parallel';
import { imageData, imageValData } from './pictures';
import { radar } from './radar';
import { rectTree } from './rectTree';
import { relation } from './relation';
import { richText } from './richText';
import { sankey } from './sankey';
import type { TypeRecord } from './TypeRecord';
import { textValue } from './textValue';
import { tree } from './tree';
import { webPage } from './webPage';
import { wordcloud } from './wordcloud';

/** Display widgets, hierarchies and flows. */
export const displays: readonly TypeRecord[] = [
  label,
  indicatorCard,
  textValue,
  flipNumber,
  qrCode,
  barCode,
  imageData,
  imageValData,
  richText,
  webPage,
  horizontalEvent,
  verticalEvent,
  wordcloud,
  rectTree,
  flora,
  tree,
  sankey,
  relation,
  radar,
  parallel,
  calendarHeatmap,
  clusteredYBar,
];
