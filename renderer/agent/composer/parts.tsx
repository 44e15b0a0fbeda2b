/** The small parts of a composer: its buttons, and the chips of what goes with the message. */
import { CloseOutlined } from '@ant-design/icons';
import { type ComponentProps, type ReactNode, type RefObject, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ChoicePanel } from '../../shell/ui/menu/ChoicePanel';
import { placeDataSelector, type SelectorPlace } from './placeDataSelector';

interface ToolButtonProps extends ComponentProps<'button'> {
  label: string;
  icon: ReactNode;
  /** Beside the icon. */
  text?: ReactNode;
  isOn?: boolean;
}

export function ToolButton({ label, icon, text, isOn, className = '', ...button }: ToolButtonProps) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      className={`chat-sdk-tool-button ${isOn ? 'on' : ''} ${className}`}
      {...button}
    >
      {icon}
      {text && <span>{text}</span>}
    </button>
  );
}

interface ComposerChipProps {
  icon: ReactNode;
  label: string;
  onRemove(): void;
}

export function ComposerChip({ icon, label, onRemove }: ComposerChipProps) {
  const { t } = useTranslation('pages/dataApplication');
  return (
    <li className="chat-sdk-composer-chip">
      {icon}
      <span title={label}>{label}</span>
      <button type="button" aria-label={t('aiAgent.removeItem', { name: label })} onClick={onRemove}>
        <CloseOutlined />
      </button>
    </li>
  );
}

/** Of the popover around a picker, above and below. */
const PADDING = 24;

interface PickerPopoverProps {
  label: string;
  icon: ReactNode;
  isOn: boolean;
  /** The composer's card, by which the picker takes its place. */
  card: RefObject<HTMLElement | null>;
  children(treeHeight: number): ReactNode;
}

/** A button that opens a large picker. */
export function PickerPopover({ label, icon, isOn, card, children }: PickerPopoverProps) {
  const trigger = useRef<HTMLButtonElement>(null);
  const [place, setPlace] = useState<SelectorPlace>();

  function takePlace() {
    const box = card.current?.getBoundingClientRect();
    const size = box && innerHeight - box.bottom > innerHeight / 3 ? 'normal' : 'large';
    setPlace(placeDataSelector(size, box, trigger.current?.getBoundingClientRect(), innerHeight));
  }
  return (
    <ChoicePanel
      placement="bottomLeft"
      align={place && { offset: [0, place.offset], overflow: { adjustX: true, adjustY: false } }}
      onOpenChange={(isOpen) => isOpen && takePlace()}
      content={() =>
        place && (
          <div className="chat-sdk-picker" style={{ width: place.width, height: place.panelHeight - PADDING }}>
            {children(place.treeHeight)}
          </div>
        )
      }
    >
      <ToolButton ref={trigger} label={label} icon={icon} isOn={isOn} aria-haspopup="dialog" />
    </ChoicePanel>
  );
}
