import { createHtmlCleaner } from './cleanHtml';

const SHORT = 100;
const LONG = 20_000;

const LOOKS = ['fill', 'fill-rule', 'fill-opacity', 'clip-rule', 'opacity', 'stroke', 'stroke-width', 'stroke-linecap'];
const LINES = ['stroke-linejoin', 'stroke-miterlimit', 'stroke-dasharray', 'stroke-dashoffset', 'stroke-opacity'];
const PLACES = [
  'x',
  'y',
  'x1',
  'y1',
  'x2',
  'y2',
  'cx',
  'cy',
  'r',
  'rx',
  'ry',
  'fx',
  'fy',
  'width',
  'height',
  'viewbox',
];
const GRADIENTS = ['id', 'offset', 'stop-color', 'stop-opacity', 'gradientunits', 'gradienttransform', 'transform'];

/** Icons that people have drawn or uploaded, as SVG: shapes and their colours, and nothing that runs or loads. */
export const cleanDrawing = createHtmlCleaner({
  tags: [
    ...['svg', 'g', 'path', 'rect', 'circle', 'ellipse', 'line', 'polyline', 'polygon'],
    ...['defs', 'lineargradient', 'radialgradient', 'stop'],
  ],
  styles: [...LOOKS, ...LINES, 'stop-color', 'stop-opacity'],
  attributes: {
    ...Object.fromEntries([...LOOKS, ...LINES, ...PLACES, ...GRADIENTS].map((name) => [name, SHORT])),
    d: LONG,
    points: LONG,
  },
  // A gradient is named by its id, here and nowhere else.
  isSafe: (value) => !/\\|url\((?!\s*["']?#)/i.test(value),
});
