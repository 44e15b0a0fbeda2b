/*
 * Draws the menu of one section, either as a flat rail of pictures or as a tree whose folders open
 * and close. Both forms work on the same flattened entries to find the selected one, and both put
 * the recycle bin and the given foot below the rest. Clicks are only reported through onSelect;
 * the selection comes back as selectedKey. Open folders are the only state held here.
 */
import { DownOutlined } from '@ant-design/icons';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { MENYTYPE, type MenuItem } from '../../core/menus';
import { preloadPage } from '../desktop/preloadPage';
import { entriesOf, findEntry, isAtFoot, targetOf } from './entries';
import type { useMenus } from './useMenus';
import '../../ui/plainButtons.css';

interface AreaMenuProps extends Pick<ReturnType<typeof useMenus>, 'menus' | 'defaultOpenKeys' | 'selectedKey'> {
  section: string;
  menuType: string | null;
  onSelect(item: { key: string }): void;
  /** What can be done beside the pages. */
  foot: ReactNode;
}

/** The entries of a section: pictures with a short name, or a list for a section with many pages. */
export function AreaMenu({ menus, defaultOpenKeys, selectedKey, section, menuType, onSelect, foot }: AreaMenuProps) {
  const { t } = useTranslation('components/layout');
  // defaultOpenKeys counts on the first render alone. DataAppLayout gives the menu the section as
  // its key, so another section starts with its own open folders.
  const [openKeys, setOpenKeys] = useState(defaultOpenKeys);
  const isTree = menuType === MENYTYPE.TREE;
  const entries = entriesOf(menus);
  const selected = findEntry(entries, selectedKey, section);
  const upper = entries.filter((item) => !isAtFoot(item));

  // Compared by identity, so `selected` has to come from the same `entries` array as the items
  // drawn.
  const entry = (item: MenuItem) => (
    <Entry key={item.key} item={item} isSelected={item === selected} onSelect={onSelect} />
  );
  const toggle = (key: string) =>
    setOpenKeys((open) => (open.includes(key) ? open.filter((one) => one !== key) : [...open, key]));

  // Draws one level of the tree and calls itself for the children. Entries of the foot are left
  // out because they are drawn there, and a page with tabs counts as a leaf although it has
  // children.
  const branch = (item: MenuItem): ReactNode => {
    if (isAtFoot(item)) return null;
    if (!item.children || item.meta?.isTabMenu) return entry(item);
    const isGroup = item.type === 'group';
    // A group has a plain heading without a button, so it can't be closed.
    const isOpen = isGroup || openKeys.includes(item.key);
    return (
      // A group without a path has the section's own.
      <section key={`${item.key} ${item.label}`} aria-label={typeof item.label === 'string' ? item.label : undefined}>
        {isGroup ? (
          <h3>{item.label}</h3>
        ) : (
          <button type="button" aria-expanded={isOpen} onClick={() => toggle(item.key)}>
            <Picture item={item} />
            <span>{item.label}</span>
            <DownOutlined aria-hidden />
          </button>
        )}
        {isOpen && <div data-inner={!isGroup || undefined}>{item.children.map(branch)}</div>}
      </section>
    );
  };

  // The mark of the rail is placed by counting: the third upper entry has index 2 and gets a top
  // of 2 × --entry-height. This holds only while each entry of the rail has that height. A
  // selected entry at the foot has no mark.
  return (
    <nav className={`yqt-plain-buttons ${isTree ? 'yqt-area-tree' : 'yqt-area-rail'}`} aria-label={t('yemian')}>
      <div className="yqt-area-entries">
        {isTree ? menus.map(branch) : upper.map(entry)}
        {!isTree && selected && upper.includes(selected) && (
          <div className="yqt-area-mark" style={{ top: `calc(${upper.indexOf(selected)} * var(--entry-height))` }} />
        )}
      </div>
      <div className="yqt-area-foot">
        {entries.filter(isAtFoot).map(entry)}
        {foot}
      </div>
    </nav>
  );
}

interface EntryProps {
  item: MenuItem;
  isSelected: boolean;
  onSelect(item: { key: string }): void;
}

function Entry({ item, isSelected, onSelect }: EntryProps) {
  const key = targetOf(item);
  // Pointing at an entry or focusing it already fetches the code of its page, before the click.
  const load = () => void preloadPage(key);
  return (
    <button
      type="button"
      title={typeof item.label === 'string' ? item.label : undefined}
      aria-current={isSelected ? 'page' : undefined}
      onClick={() => onSelect({ key })}
      onFocus={load}
      onPointerEnter={load}
    >
      <Picture item={item} />
      <span>{item.label}</span>
    </button>
  );
}

function Picture({ item: { icon, label, meta } }: { item: MenuItem }) {
  // Array.from splits by code points, so a first character made of two UTF-16 units isn't cut in
  // half.
  const initial = typeof label === 'string' ? Array.from(label)[0] : undefined;
  return (
    <span className="yqt-area-icon" data-large={meta?.hasLargeIcon || undefined} aria-hidden="true">
      {icon ?? <b>{initial}</b>}
    </span>
  );
}
