/*
 * Puts a searchable checkbox list of options behind a button with a popover. The outer component
 * decides whether there is anything to pick and marks the button as on while something is ticked.
 * The popover tells the inner list how high it may become, and the list filters the groups and
 * reports ticks straight to the parent's onChange. The ticked values stay with the parent; the
 * inner list holds no more than the search text.
 */
import { AppstoreAddOutlined } from '@ant-design/icons';
import { Checkbox, Empty, Input } from 'antd';
import { isValidElement, type ReactNode, type RefObject, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { PickerPopover } from './parts';
import type { WorkModeGroup } from './workModes';

interface WorkModePickerProps {
  groups: readonly WorkModeGroup[];
  value: readonly string[];
  onChange(value: string[]): void;
  card: RefObject<HTMLElement | null>;
}

/** Skills and connectors for the next messages. */
export function WorkModePicker({ card, ...list }: WorkModePickerProps) {
  const { t } = useTranslation('pages/dataApplication');
  // Groups may exist and still be empty, so the options are what counts. The check stands after
  // the hook, which has to run on every render.
  if (!list.groups.some(({ options }) => options.length)) return null;
  return (
    <PickerPopover
      card={card}
      label={t('aiAgent.skillsAndConnectors')}
      icon={<AppstoreAddOutlined />}
      isOn={list.value.length > 0}
    >
      {(height) => <WorkModeList {...list} height={height} />}
    </PickerPopover>
  );
}

/**
 * The height comes from the popover's render function and limits the scrollable part below the
 * search field.
 */
function WorkModeList({ groups, value, onChange, height }: Omit<WorkModePickerProps, 'card'> & { height: number }) {
  const { t } = useTranslation('pages/dataApplication');
  const [search, setSearch] = useState('');
  // Case and outer blanks don't matter: ' SQL ' finds what 'sql' finds.
  const wanted = search.trim().toLowerCase();
  // A match in the description is enough to keep an option. The group objects are built anew, so
  // the groups of the parent stay unchanged.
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
        autoFocus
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
  // A number is text as well: 0 gives '0' and isn't dropped as empty.
  if (typeof node === 'string' || typeof node === 'number') return String(node);
  if (Array.isArray(node)) return node.map(extractPlainTextFromNode).join('');
  // Reads the props without rendering, so text that a component makes from other props than
  // children isn't found.
  return isValidElement<{ children?: ReactNode }>(node) ? extractPlainTextFromNode(node.props.children) : '';
}
