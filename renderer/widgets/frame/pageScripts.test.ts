import { expect, test } from 'vitest';
import { globalScript } from './pageScripts';

test.each([
  ['const a = 1, b = () => { const c = 2; };', 'var a = 1, b = () => { const c = 2; };'],
  ['// let\nlet { x } = y;\nfunction f() {}\nvar z;', '// let\nvar { x } = y;\nfunction f() {}\nvar z;'],
  ['class A extends B { m() {} }\n(1)', 'var A = class A extends B { m() {} };\n(1)'],
  ['for (const a of b) {}', 'for (const a of b) {}'],
  ['const broken =', 'const broken ='],
])('%j is known to the whole page', (code, script) => {
  expect(globalScript(code)).toBe(script);
});
