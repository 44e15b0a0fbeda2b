/*
 * Builds a section with a heading, a close button and a tree of the data groups of the sheet in
 * front, on the first call for a host, and remembers it by host. Later calls only flip its
 * `hidden` flag. The section fills itself anew on the host's `sheet` event whether it is visible
 * or not, so it is up to date when it is opened again.
 */
import './groupTree.css';
import type { GroupRange } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import { CLOSE_OUTLINED_SVG, icon } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { LmTree } from '../../../widgets/tree/LmTree';
import { groupLabel } from '../../grid/groups/ranges';
import type { DesignHost } from '../contracts';
import { groupTitle } from '../groups/ranges';

interface Node {
  title: string;
  key: string;
  children: Node[];
}

const nodesOf = (areas: readonly GroupRange[], above: string): Node[] =>
  areas.map((area) => {
    const title = groupLabel(area);
    // The path above stands in front, so equal titles under different parents keep different keys:
    // `B2-C4` in the group with id 3 becomes `3/B2-C4`.
    const key = `${above}/${title}`;
    return { title, key, children: nodesOf(area.children ?? [], key) };
  });

const groupsOf = ({ spreadSheet }: DesignHost) =>
  spreadSheet.sheet.data.dataGroupConfig.filter(({ group }) => group.manger.length > 0);

/**
 * Held weakly, so that an entry here doesn't keep a host alive that has ended.
 */
const panels = new WeakMap<DesignHost, HTMLElement>();

/** Shows the data groups of the sheet in front with their areas, and hides them again. */
export function toggleGroupTree(host: DesignHost): void {
  const known = panels.get(host);
  if (known) {
    known.hidden = !known.hidden;
    return;
  }
  const el = h('section', 'lm-report-group-tree').el;
  const heading = h('h2');
  const close = h('button').attr('type', 'button').child(icon(CLOSE_OUTLINED_SVG));
  close.on('click', () => {
    el.hidden = true;
  });
  el.append(h('header').children(heading, close).el);
  const note = h('p');
  const tree = new LmTree<Node>(el, { selectable: false });
  el.append(note.el);
  const show = () => {
    // The language of the page may be another one by now.
    heading.innerText(displayText('分组管理'));
    el.setAttribute('aria-label', displayText('分组管理'));
    close.attr('title', displayText('关闭'));
    note.innerText(displayText('还没有分组')).el.hidden = groupsOf(host).length > 0;
    const nodes = groupsOf(host).map(({ name, id, group }) => ({
      ...{ title: groupTitle(name), key: String(id), children: nodesOf(group.manger, String(id)) },
    }));
    const keysOf = (node: Node): string[] => [node.key, ...node.children.flatMap(keysOf)];
    tree.setTreeData(nodes);
    // Set after the data on each refresh, so the tree stands fully open again, also where the user
    // had closed a branch.
    tree.setExpandedKeys(nodes.flatMap(keysOf));
  };
  // It ends with the designer, and so do those who listen to that.
  host.on('sheet', show);
  show();
  panels.set(host, el);
  host.spreadSheet.rootEl.parentElement?.append(el);
}
