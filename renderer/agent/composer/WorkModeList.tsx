/*
 * Shows groups of options as checkboxes under a search field. The search text is local state,
 * while the ticked values belong to the parent and change through onChange. Labels may be rendered
 * nodes, so they are reduced to their words before they are compared with the search.
 */
import { Checkbox, Empty, Input } from 'antd';
import { isValidElement, type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { WorkModeGroup } from './workModes';

interface WorkModeListProps {
  groups: readonly WorkModeGroup[];
  value: readonly string[];
  /**
   * Receives the full new list. Ticked options that the search hides stay in it, because a click
   * adds or removes just its own value.
   */
  onChange(value: string[]): void;
  /** Without one it fills its place. */
  height?: number;
}

/** Skills and connectors for the next messages. */
export function WorkModeList({ groups, value, onChange, height }: WorkModeListProps) {
  const { t } = useTranslation('pages/dataApplication');
  const [search, setSearch] = useState('');
  // An empty or blank search becomes '', which every text includes, so no option is filtered out.
  const wanted = search.trim().toLowerCase();
  // Label and description are searched as one lower-case text, and groups left without options
  // vanish along with their heading.
  const found = groups
    .map(({ label, options }) => ({
      label,
      options: options.filter((option) =>
        `${extractPlainTextFromNode(option.label)} ${option.description ?? ''}`.toLowerCase().includes(wanted),
      ),
    }))
    .filter(({ options }) => options.length);
  return (
    <div className="chat-sdk-work-modes">
      <Input.Search
        allowClear
        placeholder={t('common:sousuo')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      <div style={{ maxHeight: height }}>
        {found.map(({ label, options }) => (
          <section key={label}>
            <h3>{label}</h3>
            {options.map((option) => (
              <Checkbox
                key={option.value}
                checked={value.includes(option.value)}
                onChange={({ target }) =>
                  onChange(target.checked ? [...value, option.value] : value.filter((entry) => entry !== option.value))
                }
              >
                {option.label}
                {option.description && <small>{option.description}</small>}
              </Checkbox>
            ))}
          </section>
        ))}
        {!found.length && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} />}
      </div>
    </div>
  );
}

/** The words of a rendered label. */
export function extractPlainTextFromNode(node: ReactNode): string {
  // Arrays are joined without a separator, and elements are followed down through their children:
  // an element around ['My', ' SQL'] gives 'My SQL'. Null, booleans and elements without children
  // give ''.
  if (typeof node === 'string' || typeof node === 'number') return String(node);
  if (Array.isArray(node)) return node.map(extractPlainTextFromNode).join('');
  return isValidElement<{ children?: ReactNode }>(node) ? extractPlainTextFromNode(node.props.children) : '';
}
