/*
 * Measures the contrast of texts in each skin, light and dark, and scans the style sheets under
 * the renderer folder. Colours are looked up by variable name in the theme that createThemeConfig
 * builds, and pairs below the limit are gathered, so that one failure lists them together. Two
 * further tests read the sheets as plain text, for colours not made for text and for classes
 * defined in more than one file.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { theme } from 'antd';
import { expect, test } from 'vitest';
import { contrastBetween } from '../../../kernel/colour/contrast';
import { flattenColor } from '../../../kernel/colour/flatten';
import { LmColor } from '../../../kernel/colour/LmColor';
import { lightColors } from './palette';
import { kebab, themeVariables } from './publish';
import { AVAILABLE_SKINS } from './skins';
import { createThemeConfig } from './ThemeProvider';

/** Small text needs this much to be readable for everybody. */
const ENOUGH = 4.5;

const over = (ground: string, colour: string) => `#${flattenColor(colour, ground)}`;

/**
 * The ground has to be opaque by now: only the text is blended here, so hovered and tinted grounds
 * go through over first.
 */
const contrast = (text: string, ground: string) =>
  contrastBetween(new LmColor(over(ground, text)), new LmColor(ground));

const names = (text: string) => text.trim().split(/\s+/);

const pages = names(
  'qn-color-bg-layout qn-color-bg-container qn-color-bg-elevated qn-color-bg-spotlight qn-color-header-bg',
);
const tints = names('qn-color-primary-bg qn-color-primary-bg-hover');
/**
 * The lookahead leaves out qnColorTextDisabled, which is held to no contrast.
 */
const texts = [
  ...Object.keys(lightColors)
    .filter((name) => /^qnColorText(?!Disabled)/.test(name))
    .map(kebab),
  ...names('color-text color-text-secondary color-text-tertiary color-text-placeholder color-text-description'),
  ...names('color-link color-link-hover'),
];
const statuses = names('color-primary color-success color-warning color-error color-info');
const tags = names('blue purple cyan green magenta pink red orange yellow volcano geekblue lime gold');
const solids = [...statuses, 'color-primary-hover', 'color-primary-active', 'qn-color-primary', 'color-bg-spotlight'];

const folder = fileURLToPath(new URL('../../../', import.meta.url));
const sheets = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.css'))
  .map((file) => ({ file, text: readFileSync(join(folder, file), 'utf8') }));
/** What editors colour code with. */
const codes = sheets.flatMap(({ text }) =>
  [...text.matchAll(/^ *--yqt-code-\w+: (?:var\(--ant-)?([^);]+)/gm)].map(([, name]) => name!),
);

test.each(AVAILABLE_SKINS.flatMap((skin) => [false, true].map((isDark) => ({ skin, isDark }))))(
  'all texts can be read in $skin, dark: $isDark',
  ({ skin, isDark }) => {
    const config = createThemeConfig(skin, isDark, 'standard');
    const variables = themeVariables(theme.getDesignToken(config), {});
    const colour = (name: string) => variables.get(`--ant-${name}`) ?? `no ${name}`;
    const page = colour('qn-color-bg-container');
    const hovered = (ground: string) => over(ground, colour('qn-color-bg-hover'));
    // Each entry is the text's variable, a label for the report and the ground as a colour. One of
    // the texts gives 12 pairs: five pages, plain and hovered, and two tints.
    const pairs = [
      ...texts.flatMap((text) => [
        ...pages.flatMap((ground) => [
          [text, ground, colour(ground)],
          [text, `${ground}, hovered`, hovered(colour(ground))],
        ]),
        ...tints.map((ground) => [text, ground, over(page, colour(ground))]),
      ]),
      ...statuses.map((text) => [text, 'the page', page]),
      ...tags.map((name) => [`${name}-7`, 'its tag', colour(`${name}-1`)]),
      ...codes.map((text) => [text, 'the line with the cursor', hovered(page)]),
      ...solids.map((ground) => ['color-text-light-solid', ground, colour(ground)]),
    ] as [string, string, string][];
    // The filter is a negation so that a contrast of NaN counts as faint too; a plain "less than"
    // would let it through.
    const faint = pairs
      .map(([text, name, ground]) => ({ text, on: name, contrast: contrast(colour(text), ground) }))
      .filter((pair) => !(pair.contrast >= ENOUGH));
    expect(faint).toEqual([]);
  },
);

test('style sheets write in colours that are made for text', () => {
  // The property has to start its line, so background-color passes, and so does a text colour such
  // as qn-color-text-primary.
  const marks = /^\s*color: var\(--(?:ant-)?qn-color-(?:primary|success|warning|error|info)\b.*$/gm;
  // A sheet without a match leaves undefined in the list, which the filter below drops.
  const found = sheets.flatMap(({ file, text }) => text.match(marks)?.map((line) => [file, line]));
  expect(found.filter(Boolean)).toEqual([]);
});

test('no two style sheets mean different things by one class: both hold once their pages were open', () => {
  // A set of files for each class, so a rule repeated within one sheet counts once; a class in two
  // sheets has size 2 and is reported.
  const homes = new Map<string, Set<string>>();
  for (const { file, text } of sheets) {
    for (const [, name = ''] of text.matchAll(/^\.(yqt-[\w-]+) \{/gm))
      homes.set(name, (homes.get(name) ?? new Set()).add(file));
  }
  expect([...homes].filter(([, files]) => files.size > 1)).toEqual([]);
});
