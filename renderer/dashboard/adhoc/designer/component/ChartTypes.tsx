/*
 * Draws a group of picture buttons, one for each chart type on offer, and below it a line with the
 * name and data needs of one type. That line follows the button under the pointer or with the
 * focus and otherwise falls back to the chosen type. Choosing is left to the parent, which passes
 * the new type back in as a prop.
 */
import type { TFunction } from 'i18next';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { metaOf, pictureOf } from '../../../../charts/types/catalogue';
import { classes } from '../../../../shell/ui/classes';
import { moveByArrows } from '../../../../widgets/base/singleStop';
import { paletteEntry, paletteGroups } from '../../../palette';
import { tableNeeds } from '../../query/binding';

/** Groups of the palette whose widgets show data. */
const GROUPS: readonly string[] = [
  ...['tables', 'bar', 'line', 'pie', 'point', 'dial', 'map', 'statistics', 'relation', 'models', 'display'],
];
/** What stands there and shows none, or belongs to dashboards. */
const NOT_OFFERED = ['Label', 'ImageData', 'WebPage', 'GanttTable', 'PartitionBar', 'PartitionLine'];

interface ChartTypesProps {
  chartType: string;
  onChange(chartType: string): void;
}

/** The types that a component can take, and what each needs. */
export function ChartTypes({ chartType, onChange }: ChartTypesProps) {
  const { t, i18n } = useTranslation('pages/adHocDesigner');
  // The order is that of GROUPS, not of the palette, and a key without a palette group adds
  // nothing. The language is a dependency so that the entries are read again after it changes.
  const types = useMemo(() => {
    const groups = paletteGroups();
    const inOrder = GROUPS.flatMap((key) => groups.find((group) => group.key === key)?.childArr ?? []);
    return inOrder.filter(({ type }) => !NOT_OFFERED.includes(type));
  }, [i18n.language]);
  const [pointed, setPointed] = useState<string>();
  const described = pointed ?? chartType;
  // One button takes the Tab key. If the current type is not among those on offer, the first
  // button stands in, or else the keyboard could not enter the group.
  const stop = types.some(({ type }) => type === chartType) ? chartType : types[0]?.type;
  return (
    <>
      <div
        className="yqt-adhoc-types"
        role="radiogroup"
        aria-label={t('chartType')}
        onKeyDown={(event) => moveByArrows(event, event.currentTarget)}
      >
        {types.map(({ type, text }) => (
          // biome-ignore lint/a11y/useSemanticElements: its picture is the choice
          <button
            key={type}
            type="button"
            role="radio"
            aria-checked={type === chartType}
            tabIndex={type === stop ? 0 : -1}
            aria-label={text}
            className={classes(type === chartType && 'is-chosen')}
            onClick={() => onChange(type)}
            onPointerEnter={() => setPointed(type)}
            onPointerLeave={() => setPointed(undefined)}
            onFocus={() => setPointed(type)}
            onBlur={() => setPointed(undefined)}
          >
            <img src={pictureOf(type)} alt="" draggable={false} />
          </button>
        ))}
      </div>
      <p className="yqt-adhoc-needs">
        <strong>{paletteEntry(described)?.text ?? described}</strong>
        <span>{needsOf(described, t)}</span>
      </p>
    </>
  );
}

/** "1 dimension, 1 or more measures" */
function needsOf(type: string, t: TFunction): string {
  // A type for which neither source knows any needs gets an empty text, unlike one with known
  // needs of zero, which says so.
  const needs = metaOf(type)?.dataRequirements ?? tableNeeds(type);
  if (!needs) return '';
  // A negative max means no upper limit. So 1 and 1 give the plain text with count 1, 1 and -1
  // give "Least", and 0 and 2 give "Range".
  const say = (kind: 'dimension' | 'measure', min: number, max: number) => {
    // No demand, or none with an open end, yields an empty array, which flat() removes, so that no
    // stray joining word appears.
    if (max === 0 || (min === 0 && max < 0)) return [];
    if (max === min) return t(`needs.${kind}`, { count: min });
    if (max < 0) return t(`needs.${kind}Least`, { count: min });
    return t(`needs.${kind}Range`, { min, max });
  };
  const { minDimensions, maxDimensions, minMeasures, maxMeasures } = needs;
  const parts = [say('dimension', minDimensions, maxDimensions), say('measure', minMeasures, maxMeasures)].flat();
  return parts.length > 0 ? parts.join(t('needs.and')) : t('needs.nothing');
}
