/*
 * Renders the single tools of a toolbar: plain buttons, a colour, files and a link. None of them
 * knows the text itself: what holds at the cursor comes in through props, and each choice goes out
 * through a callback, where an empty string takes a colour or a link away. Only the link tool has
 * state of its own, the address being typed, which starts again from the given one when that
 * changes or the panel opens or closes.
 */
import { LinkOutlined } from '@ant-design/icons';
import { Button, Input, Space } from 'antd';
import { type ReactNode, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { webAddress } from '../../../platform/openAddress';
import { ColourPicker } from '../form/ColourPicker';
import { ChoicePanel } from '../menu/ChoicePanel';

/* The parts of which toolbars for texts are made. */

interface ToolProps {
  label: string;
  icon: ReactNode;
}

interface ToolButtonProps extends ToolProps {
  isOn?: boolean;
  disabled?: boolean;
  onClick(): void;
}

/**
 * Without isOn the attribute aria-pressed is left out, so that only buttons with a state are
 * announced as toggles.
 */
export const ToolButton = ({ label, icon, isOn, disabled, onClick }: ToolButtonProps) => (
  <Button
    type="text"
    size="small"
    icon={icon}
    title={label}
    aria-label={label}
    aria-pressed={isOn}
    className={isOn ? 'yqt-rich-text-on' : undefined}
    disabled={disabled}
    // The selection stays in the text.
    onMouseDown={(event) => event.preventDefault()}
    onClick={onClick}
  />
);

interface ColourToolProps extends ToolProps {
  /** As CSS writes it; empty for none. */
  value: string;
  onChange(colour: string): void;
}

/**
 * The picker takes null for no colour, callers use the empty string. Both ways of clearing are
 * turned into that.
 */
export const ColourTool = ({ label, icon, value, onChange }: ColourToolProps) => (
  <ColourPicker
    value={value || null}
    allowClear
    onChangeComplete={(colour) => onChange(colour.cleared ? '' : colour.toHexString())}
    onClear={() => onChange('')}
  >
    <Button type="text" size="small" icon={icon} title={label} aria-label={label} />
  </ColourPicker>
);

interface FileToolProps extends ToolProps {
  accept?: string;
  onFiles(files: File[]): void;
}

export function FileTool({ label, icon, accept, onFiles }: FileToolProps) {
  const picker = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button
        type="text"
        size="small"
        icon={icon}
        title={label}
        aria-label={label}
        onClick={() => picker.current?.click()}
      />
      <input
        ref={picker}
        type="file"
        accept={accept}
        multiple
        style={{ display: 'none' }}
        onChange={({ target }) => {
          onFiles([...(target.files ?? [])]);
          // An input reports no change when the same file is chosen again, so it is emptied. The
          // files are already copied into an array by then.
          target.value = '';
        }}
      />
    </>
  );
}

/** What people type: a heading of the text, a mail address or a page. */
function linkOf(typed: string): string {
  if (typed === '' || typed.startsWith('#')) return typed;
  // Slashes and colons are refused, so that a page address with an @ in it isn't taken for a mail
  // address. Everything else is left to webAddress.
  return /^[^\s/:@]+@[^\s/:@]+$/.test(typed) ? `mailto:${typed}` : webAddress(typed);
}

interface LinkToolProps {
  /** That of the link at the cursor. */
  address: string;
  onChange(address: string): void;
}

export function LinkTool({ address, onChange }: LinkToolProps) {
  const { t } = useTranslation('components/richText');
  const [typed, setTyped] = useState(address);
  const [last, setLast] = useState(address);
  // The address was changed from outside. Setting state while rendering makes React render again
  // at once with the new one, and last keeps this from repeating.
  if (last !== address) {
    setLast(address);
    setTyped(address);
  }
  const fields = (close: () => void) => {
    const set = (next: string) => {
      // The panel is closed before the text changes. An empty string passes linkOf as it is and so
      // reaches the caller as the wish to unlink.
      close();
      onChange(linkOf(next));
    };
    return (
      <Space.Compact>
        <Input
          value={typed}
          placeholder="https://"
          aria-label={t('address')}
          onChange={({ target }) => setTyped(target.value)}
          onPressEnter={(event) => {
            event.preventDefault(); // the form around the editor isn't sent
            set(typed.trim());
          }}
        />
        <Button type="primary" onClick={() => set(typed.trim())}>
          {t('apply')}
        </Button>
        {address && <Button onClick={() => set('')}>{t('unlink')}</Button>}
      </Space.Compact>
    );
  };
  return (
    <ChoicePanel
      content={fields}
      onOpenChange={() => setTyped(address)} // not what was refused before
    >
      <Button
        type="text"
        size="small"
        icon={<LinkOutlined />}
        title={t('link')}
        aria-label={t('link')}
        className={address ? 'yqt-rich-text-on' : undefined}
      />
    </ChoicePanel>
  );
}
