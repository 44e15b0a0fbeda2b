/*
 * Lists the click events of a chart and lets the author add or edit them. The constructor prepares
 * the positions and types on offer and two dialogs, one for place and type and one for a
 * drill-through target, and passes them to `ListControl` as callbacks. These helpers are local
 * constants because `this` is not available before `super` has run. Cancelling either dialog
 * yields null, which `create` and `edit` pass on.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { levelsOf } from '../../../charts/core/data/columns';
import type { PenetrationConfig } from '../../../contracts/dashboard';
import { isMissing, recordOf, recordsIn } from '../../../kernel/records';
import type { PanelContext, SchemaItem } from '../contracts';
import { editItems } from '../editItems';
import { ListControl } from '../lists/ListControl';
import { t } from '../toolkit';
import { buildTableEventPositionModel, type ChartClickEvent, type Named, show_name } from './positions';

const EVERYWHERE = 1;
const DRILL_THROUGH = 3;

const usualPositions = (): Named<number>[] => [
  { name: chartshow.t('tuxingquyu'), value: 1 },
  { name: t('hengzhouwenzi'), value: 2 },
];

const usualTypes = (): Named<number>[] => [
  { name: chartshow.t('liandong'), value: 1 },
  { name: chartshow.t('zuanqu'), value: 2 },
  { name: chartshow.t('chuantou'), value: DRILL_THROUGH },
];

const choicesIn = (list: unknown): Named<unknown>[] => recordsIn(list) as unknown as Named<unknown>[];

/** Of several with one name the first counts. */
const withoutRepeats = (list: readonly Named<unknown>[]) =>
  list.filter(({ name }, place) => list.findIndex((one) => one.name === name) === place);

/** What a click does: on a mark, on a label of an axis, or on the cells of a column. */
export class addEvent extends ListControl<ChartClickEvent> {
  constructor(item: SchemaItem, context: PanelContext) {
    const isTable = Boolean(item.isColumns);
    const model = (events: readonly ChartClickEvent[] = []) =>
      buildTableEventPositionModel(context.fields(), context.chart?.type, events);
    // A function, so that the fields are read afresh at each use and later changes to the columns
    // show up. For a table, the entry for all columns comes first; otherwise the item's own
    // positions replace the usual ones if there are any.
    const positions = (): Named<unknown>[] => {
      if (isTable) return [{ name: t('suoyoulie'), value: EVERYWHERE }, ...model().options];
      const own = choicesIn(item.positions);
      return own.length > 0 ? own : usualPositions();
    };
    // An `eventTypes` list on the item replaces the usual types, even when it is empty.
    const types = withoutRepeats(item.eventTypes ? choicesIn(item.eventTypes) : usualTypes());
    // Preselected values for the dialog, starting with the first position and type. They are
    // overwritten by each confirmed answer, so the next dialog starts from the last choice.
    const chosen = { position: positions()[0]?.value, eventType: types[0]?.value };

    // Asks for position and type. `events` are those that the answer must not repeat, so the
    // caller decides which ones count.
    const askPlace = async (events: readonly ChartClickEvent[]) => {
      const values = await editItems(
        {
          title: t('tianjiadianjishijian'),
          width: 380,
          refuse({ position, eventType }) {
            if (isMissing(position) || isMissing(eventType)) return t('ziduanbunengweikong');
            // Only the pair has to be unique: one position may carry several events of different
            // types.
            const isKnown = events.some((event) => event.position === position && event.eventType === eventType);
            return isKnown ? t('cidianjishijianyicunzai') : undefined;
          },
        },
        [
          {
            title: t('dianjiweizhi'),
            key: 'position',
            widget: 'select',
            default: chosen.position,
            option: positions(),
          },
          { title: t('shijianleixing'), key: 'eventType', widget: 'select', default: chosen.eventType, option: types },
        ],
        context,
      );
      // A cancelled dialog gives null and leaves `chosen` as it was. Otherwise the result is
      // `chosen` itself, so callers must spread it: an event that kept the object would change
      // with the next answer.
      return values && (Object.assign(chosen, values) as Pick<ChartClickEvent, 'position' | 'eventType'>);
    };

    const askTarget = async (content: unknown): Promise<PenetrationConfig | null> => {
      const { selectors, indexs, columns } = context.fields();
      // The set removes repeated names while keeping the order of selectors, index levels and
      // columns. Two columns that aggregate the same field are offered once.
      const names = new Set([...selectors, ...indexs.flatMap(levelsOf), ...columns].map(({ name }) => name));
      const fields = [...names].map((name) => ({ name, value: name }));
      // Both a host without `askTarget` and an answer of undefined end as null, which callers
      // treat as cancelled.
      return (await context.options.askTarget?.((content as PenetrationConfig | null) ?? null, fields)) ?? null;
    };

    const given = recordsIn(item.default) as unknown as ChartClickEvent[];
    // Table events pass through the model first, which turns stored field names into the ids that
    // the options use.
    super({ ...item, default: isTable ? model(given).events : given }, (events) => ({
      nameOf({ position = EVERYWHERE, eventType }) {
        // The usual positions are searched after those on offer, so an older event whose position
        // is no longer offered still has a name. The final text covers positions found in neither
        // list.
        const place = show_name([...positions(), ...usualPositions()], position) || t('ziduanyibucunzai');
        return `${place} · ${show_name(types, eventType) || show_name(usualTypes(), eventType)}`;
      },
      detailOf({ eventType, content, url }) {
        if (eventType !== DRILL_THROUGH) return '';
        // The first non-empty text wins: the report's name, then the link inside `content`, then
        // the event's own `url`.
        const { reportName, linkUrl } = recordOf(content) as PenetrationConfig;
        return reportName || linkUrl || url || t('weixuanzemubiao');
      },
      addLabel: t('tianjiashijian'),
      async create() {
        const place = await askPlace(events());
        if (!place) return null;
        // If the target dialog is cancelled, the event is still added with null as its content,
        // and its row says that no target is chosen.
        const content = place.eventType === DRILL_THROUGH ? await askTarget(null) : null;
        return { ...place, content };
      },
      async edit(event) {
        // Editing a drill-through event asks for its target alone; its position and type stay.
        if (event.eventType === DRILL_THROUGH) {
          const content = await askTarget(event.content);
          return content && { ...event, content };
        }
        // Makes the dialog open with the values of this event instead of the last choice.
        Object.assign(chosen, { position: event.position, eventType: event.eventType });
        // Leaves the edited event out, as confirming it unchanged would otherwise be refused as a
        // repeat.
        const place = await askPlace(events().filter((one) => one !== event));
        return place && { ...event, ...place };
      },
    }));
  }
}
