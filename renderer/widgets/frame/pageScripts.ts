import { type Program, parse } from 'acorn';

/**
 * A script for `eval`, after which the whole page knows what it declares, as it would after a script element. What can't
 * be read stays as it is: whoever runs it hears why.
 */
export function globalScript(code: string): string {
  let program: Program;
  try {
    program = parse(code, { ecmaVersion: 'latest' });
  } catch {
    return code;
  }
  let script = '';
  let end = 0;
  for (const node of program.body) {
    const { start } = node;
    if (node.type === 'ClassDeclaration') {
      script += `${code.slice(end, start)}var ${node.id.name} = ${code.slice(start, node.end)};`;
      end = node.end;
    } else if (node.type === 'VariableDeclaration' && node.kind !== 'var') {
      script += `${code.slice(end, start)}var`;
      end = start + node.kind.length;
    }
  }
  return script + code.slice(end);
}

const SCRIPT = /^(?:(?:text|application)\/(?:x-)?(?:java|ecma)script)?$/i;

/** Runs the scripts of a page whose policy lets none run by itself, in their order, and tells them that it has loaded. */
export function runPageScripts(): void {
  adoptHandlers(document);
  new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (node instanceof Element) adoptHandlers(node);
    }
  }).observe(document, { childList: true, subtree: true });
  const scripts = [...document.querySelectorAll('script')].filter(({ src }) => !src);
  for (const { type, text } of scripts) {
    if (type === 'module') run(`(async () => {${text}\n})()`);
    else if (SCRIPT.test(type)) run(globalScript(text));
  }
  document.dispatchEvent(new Event('DOMContentLoaded', { bubbles: true }));
  window.dispatchEvent(new Event('load'));
}

/** Under another name it runs a script for the whole page, and not as a part of the function that calls it. */
// biome-ignore lint/security/noGlobalEval: the page has no other way to run its scripts, and its frame is made for them
const evaluate = eval;

function run(script: string): void {
  try {
    evaluate(script);
  } catch (error) {
    reportError(error);
  }
}

/** What stands in attributes, such as "onclick". */
function adoptHandlers(root: Document | Element): void {
  for (const element of [root, ...root.querySelectorAll('*')]) {
    if (!(element instanceof Element)) continue;
    for (const { name, value } of [...element.attributes]) {
      if (!name.startsWith('on') || !(name in element)) continue;
      try {
        Object.assign(element, { [name]: new Function('event', value) });
      } catch (error) {
        reportError(error);
      }
    }
  }
}
