/*
 * Draws a still picture of a form field from its schema, with spans and icons in place of working
 * inputs. The resolved widget name picks the picture; `Choices` draws radios and checkboxes, and
 * whatever has no case of its own becomes an input box with a sign at its right. Nothing here
 * keeps state or handles events, so a sketch depends on the field and the language alone.
 */
import {
  ApartmentOutlined,
  CalendarOutlined,
  ClockCircleOutlined,
  DownOutlined,
  FileSearchOutlined,
  PaperClipOutlined,
  PlusOutlined,
  StarFilled,
  StarOutlined,
  SwapOutlined,
  TeamOutlined,
  UserOutlined,
} from '@ant-design/icons';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormField } from '../../../contracts/form';
import { isRecord, recordOf } from '../../../kernel/records';
import { optionsOf } from '../../render/schema/options';
import { resolveWidgetName } from '../../render/schema/widgetName';
import { widgetIcon } from '../palette/builtInWidgets';

/** What an input shows at its right. */
const SIGNS: Record<string, ReactNode> = {
  select: <DownOutlined />,
  multiSelect: <DownOutlined />,
  treeSelect: <DownOutlined />,
  cascader: <ApartmentOutlined />,
  date: <CalendarOutlined />,
  dateRange: <CalendarOutlined />,
  time: <ClockCircleOutlined />,
  timeRange: <ClockCircleOutlined />,
  departmentPicker: <TeamOutlined />,
  employeePicker: <UserOutlined />,
  uniqueCheckInput: <FileSearchOutlined />,
};

const MOST_OPTIONS = 12;
/**
 * Labels can hold markup, of which a sketch shows the text: "<b>Name</b> *" becomes "Name *". Null
 * and undefined give an empty string.
 */
const plain = (label: unknown) => String(label ?? '').replace(/<[^>]*>/g, '');

/**
 * How a field looks, drawn and no more: hundreds of them have to follow the pointer. The preview shows the real ones.
 */
export function FieldSketch({ field }: { field: FormField }) {
  const { t } = useTranslation('pages/formDesigner');
  const widget = resolveWidgetName(field) ?? '';
  const props = recordOf(field.props);
  // The field's own placeholder goes first; an empty one falls through to that of the props.
  const placeholder = plain(field.placeholder || props.placeholder);
  switch (widget) {
    case 'textArea':
    case 'richText':
      return <span className="sb-sketch-input is-tall">{placeholder}</span>;
    case 'radio':
    case 'checkboxes':
      return <Choices field={field} isColumn={props.direction === 'column'} isRound={widget === 'radio'} />;
    case 'switch':
    case 'checkbox':
      return <span className={widget === 'switch' ? 'sb-sketch-switch' : 'sb-sketch-box'} />;
    case 'rate': {
      // A missing, zero or unreadable count gives 5, 20 is cut to 10 and -2 raised to 1. The first
      // three stars are drawn filled, so a count of 2 shows no empty one.
      const count = Math.min(10, Math.max(1, Number(props.count) || 5));
      return (
        <span className="sb-sketch-stars">
          {Array.from({ length: count }, (_, place) =>
            place < 3 ? <StarFilled key={place} /> : <StarOutlined key={place} />,
          )}
        </span>
      );
    }
    case 'slider':
    case 'percentSlider':
      return <span className="sb-sketch-slider" />;
    case 'color':
      return <span className="sb-sketch-colour" />;
    case 'upload':
      return (
        <span className="sb-sketch-button">
          <PaperClipOutlined /> {t('sketch.upload')}
        </span>
      );
    case 'imageUpload':
    case 'imageInput':
      return (
        <span className="sb-sketch-picture">
          <PlusOutlined />
        </span>
      );
    case 'transfer':
      return (
        <span className="sb-sketch-transfer">
          <span className="sb-sketch-input is-tall" />
          <SwapOutlined />
          <span className="sb-sketch-input is-tall" />
        </span>
      );
    case 'dateRange':
    case 'timeRange':
      return (
        <span className="sb-sketch-input">
          <span>{t('sketch.start')}</span>
          <span>→</span>
          <span>{t('sketch.end')}</span>
          {SIGNS[widget]}
        </span>
      );
    // Also takes widgets that aren't known here, and fields without a widget name. The sign comes
    // from `SIGNS`; failing that, the names in `KNOWN_PLAIN` show none and all others the icon
    // that the palette gives them.
    default:
      return (
        <span className="sb-sketch-input">
          <span>{placeholder}</span>
          {SIGNS[widget] ?? (KNOWN_PLAIN.has(widget) ? null : widgetIcon(widget))}
        </span>
      );
  }
}

/**
 * May stand below the component that uses it, because it is read when a field is drawn, and by
 * then the module has run to its end.
 */
const KNOWN_PLAIN = new Set(['input', 'inputNumber', 'number', 'urlInput', 'html']);

/**
 * Draws at most `MOST_OPTIONS` options and counts the rest: of 15 options 12 are drawn, and the
 * note says 3. Keys are places and not values, so options with equal values don't clash.
 */
function Choices({ field, isColumn, isRound }: { field: FormField; isColumn: boolean; isRound: boolean }) {
  const { t } = useTranslation('pages/formDesigner');
  const options = optionsOf(field);
  const source = isRecord(field.props) && isRecord(field.props.optionSourceConfig) && field.props.optionSourceConfig;
  // Such options come from another form or a datasheet, so a hint stands in their place, even if
  // the field lists some itself.
  if (source && (source.sourceType === 'form' || source.sourceType === 'datasheet')) {
    return <span className="sb-sketch-hint">{t('sketch.remoteOptions')}</span>;
  }
  return (
    <span className={`sb-sketch-choices${isColumn ? ' is-column' : ''}`}>
      {options.slice(0, MOST_OPTIONS).map(({ label, value }, place) => (
        <span key={place}>
          <span className={isRound ? 'sb-sketch-circle' : 'sb-sketch-box'} />
          {plain(label ?? value)}
        </span>
      ))}
      {options.length > MOST_OPTIONS && <span>{t('sketch.more', { count: options.length - MOST_OPTIONS })}</span>}
    </span>
  );
}
