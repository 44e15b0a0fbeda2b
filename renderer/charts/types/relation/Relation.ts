/*
 * Draws rows of name, id, parent id and value as a force-directed graph. On filling, hierarchyOf
 * turns the rows into people and bonds, the settings are merged over the defaults, and fitNodes
 * shrinks the whole to the room. The names kept by id then serve both the labels and the tooltip.
 */
import { mergeRecords, recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import { lengthOf } from '../../core/options/categoryLabels';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { flattenTextStyle } from '../../core/options/merge';
import { resolveAdaptiveColors, resolveColor } from '../../core/theme/resolveColor';
import { themeManager } from '../../core/theme/ThemeManager';
import { LEAST_LETTER } from '../shared/letters';
import { MarkChart } from '../shared/MarkChart';
import { fitNodes, graphOption, graphSettings, isNameInside } from './option';
import { type Bond, hierarchyOf, type Person } from './people';
import { relationSchema } from './schema';

/** People, parts or departments, each bound to the one above it. */
export class Relation extends MarkChart {
  /**
   * Formatted names by the id of the person, rebuilt on each fill. Labels and tooltips look them
   * up here because the name in the node's data stays unformatted.
   */
  #names = new Map<string, string>();

  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      defaultOption: graphOption(themeManager.tokens),
      jsonConfig: relationSchema,
      labelPlace: 'none',
      categoryAxis: 'none',
      encoding: { labelPosition: LABEL_POSITIONS.beside },
    });
  }

  protected override get ownSettings(): readonly string[] {
    return ['force', 'links'];
  }

  protected fill(series: SeriesOption): void {
    const { people, bonds } = hierarchyOf(this.rows);
    const { tokens } = themeManager;
    const { force, links } = this.chartConfig;
    const settings = mergeRecords(graphSettings(tokens), { force, links });
    const { colorType, color, ...line } = settings.links.lineStyle;
    const [dimension] = this.dataHandler.renderIndexs;
    // Formats with the first bound dimension; without one, or without a result, the raw name
    // stays.
    const shown = (name: string) => String((dimension && this.dataHandler.formatValue(dimension, name)) ?? name);
    this.#names = new Map(people.map(({ id, name }) => [id, shown(name)]));
    series.force = { ...(series.force as object), edgeLength: Number(settings.force.edgeLength) || 0 };
    series.lineStyle = { ...line, color: colorType ? 'source' : resolveColor(color, undefined, tokens.axisLineColor) };
    const { label, labels } = settings.links;
    resolveAdaptiveColors(label);
    series.edgeLabel = {
      ...flattenTextStyle(label),
      formatter: ({ data }: PointEvent) =>
        labels.formatter === 'value' ? this.shownValue((data as Bond).value) : labels.formatter,
    };
    // Has to follow force, lineStyle and edgeLabel, which fitNodes rescales or hides. In a room of
    // 400 by 300, 12 people have a share of 100 each and so a size of 40: an edge length of 50
    // becomes 40, and the edge labels go, as 40 is below 44.
    const symbolSize = fitNodes(series, people.length, this.room);
    const look = { symbol: 'circle', draggable: true, symbolSize };
    const own = resolveColor(recordOf(this.extensions.labelStyle?.textStyle).color) || series.label?.color;
    // The surface colour is meant for names on a node; below it, such a name would be lost against
    // the ground.
    const below = { position: 'bottom', distance: 2, color: own === tokens.surfaceBg ? tokens.chartTextColor : own };
    const areInside = isNameInside(symbolSize);
    if (!areInside) series.label = { ...series.label, ...below, fontSize: LEAST_LETTER };
    const letters = symbolSize / (Number(series.label?.fontSize) || 14);
    // A node of 50 with letters of 14 has room for about 3.6, so a name of length 4 moves below
    // its node while shorter ones stay inside.
    const isLong = ({ id }: Person) => areInside && lengthOf(this.#names.get(id)!) > letters;
    // One category for each distinct raw name, so people of the same name share a colour though
    // they are separate nodes.
    series.categories = [...new Set(people.map(({ name }) => name))].map((name) => ({ name }));
    series.data = people.map((person) => ({
      ...person,
      category: person.name,
      ...look,
      ...(isLong(person) && { label: below }),
    }));
    // Source and target are ids, which keeps the lines right where names repeat.
    series.links = bonds;
    series.label = { ...series.label, formatter: ({ data }: PointEvent) => this.#names.get((data as Person).id) ?? '' };
  }

  protected describe({ data, dataType, marker = '', seriesName = '', value }: PointEvent): string {
    const name = (id: string) => escapeHtml(this.#names.get(id) ?? '');
    // A line has no name of its own, so it shows its two ends, the upper one first.
    if (dataType === 'edge') return `${name((data as Bond).source)} &gt;&gt; ${name((data as Bond).target)}`;
    const { id } = data as Person;
    return `${marker}${escapeHtml(seriesName)}<br/>${name(id)} ${escapeHtml(this.shownValue(value))}`;
  }
}
