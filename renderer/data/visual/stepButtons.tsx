import { PlusOutlined } from '@ant-design/icons';
import { Button, type MenuProps } from 'antd';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import './visual.css';

interface InsertButtonProps {
  label: string;
  menu: MenuProps;
  /** Behind the last step, where most are added. */
  isEnd?: boolean;
  /** Steps above the chosen one have run. */
  isPassed?: boolean;
}

/** Where a new step can be put into the list. */
export const InsertButton = ({ label, menu, isEnd, isPassed }: InsertButtonProps) => (
  <div className="yqt-visual-insert" data-passed={isPassed || undefined} data-end={isEnd || undefined}>
    <ChoiceMenu menu={menu}>
      {isEnd ? (
        <Button type="dashed" block icon={<PlusOutlined />}>
          {label}
        </Button>
      ) : (
        <button type="button" aria-label={label} title={label}>
          <PlusOutlined />
        </button>
      )}
    </ChoiceMenu>
  </div>
);

interface StepButtonProps {
  place: number;
  label: string;
  note: string;
  isActive: boolean;
  onSelect(): void;
}

/** The number and name of a step on its card, with a word on how it is. */
export const StepButton = ({ place, label, note, isActive, onSelect }: StepButtonProps) => (
  <button type="button" className="yqt-visual-main" aria-current={isActive || undefined} onClick={onSelect}>
    <span>
      {place + 1}. {label}
    </span>
    <small>{note}</small>
  </button>
);
