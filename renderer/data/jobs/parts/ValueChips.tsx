/*
 * Draws each name as a tag with a real button inside, so it can be reached by keyboard, and hands
 * the clicked name to the caller, which decides where it goes.
 */
import { Tag } from 'antd';
import './jobs.css';
import '../../../shell/ui/plainButtons.css';

interface ValueChipsProps {
  names: readonly string[];
  onChoose(name: string): void;
}

/** Values that a click puts into a text. */
export const ValueChips = ({ names, onChoose }: ValueChipsProps) => (
  <div className="yqt-value-chips yqt-plain-buttons">
    {names.map((name) => (
      <Tag key={name}>
        <button type="button" onClick={() => onChoose(name)}>
          {name}
        </button>
      </Tag>
    ))}
  </div>
);
