/*
 * Draws a page of widget samples with plain DOM calls. The query string holds all its state: a
 * header button changes one parameter and loads the page again, and the module then runs from the
 * top. Theme and language are therefore set once, before the first widget is built, and nothing
 * has to be redrawn in place.
 */
import './gallery.css';
import { publishTheme } from '../../renderer/shell/core/theme/publish';
import { createThemeConfig } from '../../renderer/shell/core/theme/ThemeProvider';
import { setConfig } from '../../renderer/widgets/base/config';
import { LmButton } from '../../renderer/widgets/button/LmButton';
import type { Say } from './section';
import { sections } from './sections';

const query = new URLSearchParams(location.search);
const dark = query.get('theme') === 'dark';
const english = query.get('lang') === 'en';

const skin = query.get('skin') ?? 'default';
publishTheme(createThemeConfig(skin, dark, 'standard'), { skin, isDark: dark, density: 'standard' });
document.documentElement.lang = english ? 'en' : 'zh';
setConfig({ language: english ? 'en' : 'zh' });
const say: Say = (zh, en) => (english ? en : zh);

function show(name: string, value: string): void {
  // The query keeps its other parameters, so a change of theme leaves the language, the scale and
  // the chosen section alone. Setting location.search is what reloads the page.
  query.set(name, value);
  location.search = query.toString();
}

function element(tag: string, className: string, text = ''): HTMLElement {
  const made = document.createElement(tag);
  made.className = className;
  made.textContent = text;
  return made;
}

const header = element('header', 'gallery-header');
header.append(element('h1', '', say('控件库', 'Widgets')));
new LmButton(header, {
  children: say('深色', 'Dark'),
  type: dark ? 'primary' : 'default',
  onClick: () => show('theme', dark ? 'light' : 'dark'),
});
// The label names the language to switch to, in that language: the Chinese page shows "English".
new LmButton(header, { children: say('English', '中文'), onClick: () => show('lang', english ? 'zh' : 'en') });
document.body.append(header);

// "?only=button" shows one section, and "?scale=0.5" puts all into a scaled canvas.
const canvas = element('main', 'gallery-canvas');
const scale = query.get('scale');
// Only the canvas is scaled, from its top left corner; the header is a sibling and keeps its size.
if (scale) canvas.style.cssText = `transform: scale(${scale}); transform-origin: 0 0`;
document.body.append(canvas);

const only = query.get('only');
// Sections are functions of say, so their texts are made here in the page's language.
for (const { id, title, samples } of sections.map((section) => section(say))) {
  if (only && only !== id) continue;
  const section = element('section', 'gallery-section');
  section.id = id;
  section.append(element('h2', '', title));
  canvas.append(section);
  for (const { label, build, wide } of samples) {
    const sample = element('div', wide ? 'gallery-sample gallery-wide' : 'gallery-sample');
    const holder = element('div', 'gallery-holder');
    sample.append(element('div', 'gallery-label', label), holder);
    section.append(sample);
    // The holder is already in the document when build runs, so a widget can measure itself while
    // it is being made.
    build(holder);
  }
}
