/*
 * Gathers files, pictures, the camera and the data, knowledge and skill pickers behind a single
 * plus button. One overlay value decides what is open: the sheet of options, one picker's drawer,
 * or nothing, so the two drawers can't be open together. Choosing a picker swaps the sheet for its
 * drawer, while the file options share one hidden input that is set up anew before each click and
 * hands its files to `files`.
 */
import {
  AppstoreAddOutlined,
  BookOutlined,
  CameraOutlined,
  FileTextOutlined,
  PictureOutlined,
  PlusOutlined,
  TableOutlined,
} from '@ant-design/icons';
import { Button, Drawer } from 'antd';
import { type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { isOnPhone } from '../../shell/core/mobileRuntime';
import { useOverlay } from '../../shell/ui/hooks/useOverlay';
import type { ComposerFiles } from './attachments';
import { ToolButton } from './parts';

/** Pickers for what isn't a file: each takes the height of its list. */
export type Pickers = Partial<Record<'data' | 'knowledge' | 'skills', (listHeight: number) => ReactNode>>;

/**
 * The order here is the order in the sheet, and each key also names the option's texts in the
 * translations.
 */
const OPTIONS = {
  file: <FileTextOutlined />,
  picture: <PictureOutlined />,
  camera: <CameraOutlined />,
  data: <TableOutlined />,
  knowledge: <BookOutlined />,
  skills: <AppstoreAddOutlined />,
};
type Option = keyof typeof OPTIONS;

/**
 * Narrows the overlay's name as well as an option, so that `pickers` is read only with keys it can
 * have.
 */
const isPicker = (option: string | undefined): option is keyof Pickers =>
  option === 'data' || option === 'knowledge' || option === 'skills';

const SHEET = 'attachments';
/** Of the window. */
const PICKER_SHARE = 0.85;
/** Title, tabs, search and button around a picker's list. */
const PICKER_CHROME = 230;
/**
 * In a window 800 high the list gets 680 - 230 = 450; at 400 it would get 110, so this minimum of
 * 180 applies.
 */
const LEAST_HEIGHT = 180;

interface AttachmentButtonProps {
  /**
   * Without it the three file options are not offered.
   */
  files?: ComposerFiles;
  /** File types for the file dialog. */
  accept: string;
  /**
   * A picker left out here has no option in the sheet.
   */
  pickers: Pickers;
}

/** All that can go with a message, behind one button: for phones, whose composer has no room for more. */
export function AttachmentButton({ files, accept, pickers }: AttachmentButtonProps) {
  const { t } = useTranslation('pages/dataApplication');
  const [overlay, show] = useOverlay();
  const input = useRef<HTMLInputElement>(null);
  // Undefined for the sheet itself and for a picker that is not supplied; either way the picker's
  // drawer stays shut.
  const picker = isPicker(overlay) ? pickers[overlay] : undefined;
  const offered = (Object.keys(OPTIONS) as Option[]).filter((option) => {
    if (isPicker(option)) return pickers[option] !== undefined;
    return files !== undefined && (option !== 'camera' || isOnPhone());
  });

  function select(option: Option) {
    // Replaces the sheet by the picker in one step, as both hang on the same overlay value.
    if (isPicker(option)) return show(option);
    const { current } = input;
    if (!current) return;
    // Set on the element directly, because the click below must already find the new value and
    // can't wait for a render.
    current.accept = option === 'file' ? accept : 'image/*';
    // The input is shared, so the attribute must be taken off again, or a later choice of a
    // picture could open the camera too.
    if (option === 'camera') current.setAttribute('capture', 'environment');
    else current.removeAttribute('capture');
    // Has to happen within the user's own press: browsers refuse to open a file dialog from a
    // script without one.
    current.click();
    show(undefined);
  }
  return (
    <>
      <ToolButton
        label={t('aiAgent.attach.title')}
        icon={<PlusOutlined />}
        aria-haspopup="dialog"
        onClick={() => show(SHEET)}
      />
      <input
        ref={input}
        type="file"
        multiple
        hidden
        onChange={({ target }) => {
          // Copied into an array first, as emptying the input's value also empties its list of
          // files.
          files?.add(Array.from(target.files ?? []), 'picked');
          target.value = ''; // the same file can be chosen again
        }}
      />
      <AttachmentSheet
        visible={overlay === SHEET}
        options={offered}
        onClose={() => show(undefined)}
        onSelect={select}
      />
      <Drawer
        open={picker !== undefined}
        placement="bottom"
        size={innerHeight * PICKER_SHARE}
        closable={false}
        destroyOnHidden
        rootClassName="chat-sdk-attach"
        title={overlay === 'skills' && t('aiAgent.attach.skills.label')} // the others name themselves
        extra={
          <Button type="link" onClick={() => show(undefined)}>
            {t('aiAgent.attach.done')}
          </Button>
        }
        onClose={() => show(undefined)}
      >
        {picker?.(Math.max(innerHeight * PICKER_SHARE - PICKER_CHROME, LEAST_HEIGHT))}
      </Drawer>
    </>
  );
}

interface AttachmentSheetProps {
  visible: boolean;
  options: readonly Option[];
  onClose(): void;
  /**
   * Called with file options as well as pickers; closing or replacing the sheet is left to the
   * receiver.
   */
  onSelect(option: Option): void;
}

function AttachmentSheet({ visible, options, onClose, onSelect }: AttachmentSheetProps) {
  const { t } = useTranslation('pages/dataApplication');
  return (
    <Drawer
      open={visible}
      placement="bottom"
      size="auto"
      closable={false}
      rootClassName="chat-sdk-attach"
      title={t('aiAgent.attach.title')}
      extra={
        <Button type="link" onClick={onClose}>
          {t('common:quxiao')}
        </Button>
      }
      onClose={onClose}
    >
      <ul>
        {options.map((option) => (
          <li key={option}>
            <button type="button" onClick={() => onSelect(option)}>
              {OPTIONS[option]}
              <strong>{t(`aiAgent.attach.${option}.label`)}</strong>
              <small>{t(`aiAgent.attach.${option}.note`)}</small>
            </button>
          </li>
        ))}
      </ul>
    </Drawer>
  );
}
