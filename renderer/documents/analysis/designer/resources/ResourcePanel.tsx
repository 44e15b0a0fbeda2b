/*
 * Lists the fields of the data sets and the components that can be put into the document, with a
 * search, a scope and a sort order. Each entry gets its behaviour from offered: a drag carries the
 * resource as JSON, while a double press or Enter hands the same resource to onInsert. The lists
 * are filtered anew at each render from the props and the local state. Nothing is inserted here;
 * the caller does that.
 */
import { CaretDownOutlined, CloseOutlined, SortAscendingOutlined } from '@ant-design/icons';
import { Button, Empty, Input, Segmented, Select } from 'antd';
import { type DragEvent, type KeyboardEvent, memo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { pictureOf } from '../../../../charts/types/catalogue';
import type { DatasheetColumn } from '../../../../contracts/data';
import type { AdHocDataSet } from '../../../../contracts/workspace';
import type { ComponentPage } from '../../../../dashboard/adhoc/chart/component';
import { isMeasureColumn, nameOf } from '../../../../dashboard/adhoc/query/fields';
import { Loading } from '../../../../shell/ui/page/Loading';
import { ToolButton } from '../../../../shell/ui/richText/tools';
import { COMPONENT, RESOURCE } from '../editing';
import type { Resource } from '../resource';

interface ResourcePanelProps {
  componentPages: readonly ComponentPage[];
  dataSets: readonly AdHocDataSet[];
  /**
   * Holds back the fields only; components are listed meanwhile.
   */
  isLoading: boolean;
  /** Puts it where the cursor is. */
  onInsert(resource: Resource): void;
  onAddData(): void;
  onClose(): void;
}

type Kind = 'field' | 'component';

/**
 * Made per resource, so the handler knows what it drags without looking at the element.
 */
const dragging =
  (resource: Resource) =>
  ({ dataTransfer }: DragEvent): void => {
    // The JSON carries the whole column, not just its name, so the drop needs no lookup. It has to
    // keep the shape of Resource, as the receiving side parses it back.
    dataTransfer.setData(RESOURCE, JSON.stringify(resource));
    // Components also carry their bare id under a type of their own; fields don't have that type.
    if (resource.kind === 'component') dataTransfer.setData(COMPONENT, resource.id);
    dataTransfer.effectAllowed = 'copyMove';
  };

/** What can be placed in the text: it is dragged there, or comes to the cursor with a double press, or the Enter key. */
export const ResourcePanel = memo(function ResourcePanel(props: ResourcePanelProps) {
  // The component is memoised, which helps only while the caller passes the same arrays and
  // callbacks from one render to the next.
  const { componentPages, dataSets, isLoading, onInsert, onAddData, onClose } = props;
  const { t } = useTranslation('pages/analysisDocument');
  const [kind, setKind] = useState<Kind>('field');
  // The id of one data set as a string, or undefined for all of them, which is also what clearing
  // the select gives.
  const [scope, setScope] = useState<string>();
  // Shared by both kinds, so a search stays in force when the user switches between fields and
  // components.
  const [search, setSearch] = useState('');
  // When on, measures count as 1 and dimensions as 0, so dimensions come first. The sort is stable
  // and works on a copy: within each group the data set's own order stays, and the props are not
  // touched.
  const [isByType, setByType] = useState(false);
  // ' Sales ' becomes 'sales' and finds 'Net Sales'. An empty search is contained in every name,
  // so it hides nothing.
  const sought = search.trim().toLowerCase();
  const isFound = (name: string) => name.toLowerCase().includes(sought);
  // The props that make a plain button a resource. They are spread onto the buttons of both kinds,
  // so the two behave alike.
  const offered = (resource: Resource) => ({
    type: 'button' as const,
    draggable: true,
    title: t('dragOrPress'),
    onDragStart: dragging(resource),
    onDoubleClick: () => onInsert(resource),
    // Only Enter is taken over; other keys, such as Tab and the space bar, keep their usual effect
    // on a button.
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== 'Enter') return;
      event.preventDefault(); // the text gets the focus, and would get a line too
      onInsert(resource);
    },
  });

  // Ids are turned into strings because the select's values are strings.
  const shown = dataSets.filter(({ id }) => scope === undefined || String(id) === scope);
  const components = componentPages.filter(({ name }) => isFound(name));
  // A data set keeps its heading even when the search leaves it without fields.
  const fields = shown.map((dataSet) => (
    <DataSetFields
      key={String(dataSet.id)}
      dataSet={dataSet}
      fields={sorted(dataSet.fields, isByType).filter((field) => isFound(nameOf(field)))}
      offered={(field) =>
        offered({ kind: 'field', name: nameOf(field), field, dataSet: { id: dataSet.id, name: dataSet.name } })
      }
    />
  ));
  return (
    <section className="yqt-document-resources" aria-label={t('resources')}>
      <header>
        <h2>{t('resources')}</h2>
        <ToolButton label={t('close')} icon={<CloseOutlined />} onClick={onClose} />
      </header>
      <Segmented
        block
        size="small"
        value={kind}
        options={(['field', 'component'] as const).map((value) => ({ value, label: t(`kinds.${value}`) }))}
        onChange={setKind}
      />
      <div className="yqt-document-search">
        <Input
          size="small"
          allowClear
          aria-label={t('search')}
          placeholder={t('search')}
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
        {kind === 'field' && (
          <ToolButton
            label={t('sortByType')}
            icon={<SortAscendingOutlined />}
            isOn={isByType}
            onClick={() => setByType(!isByType)}
          />
        )}
      </div>
      {kind === 'field' && dataSets.length > 1 && (
        <Select
          size="small"
          aria-label={t('scope')}
          placeholder={t('allDataSets')}
          allowClear
          value={scope}
          options={dataSets.map(({ id, name }) => ({ value: String(id), label: name }))}
          onChange={setScope}
        />
      )}
      <div className="yqt-document-resource-list">
        {kind === 'field' && isLoading && <Loading loading minHeight={120} />}
        {kind === 'field' && !isLoading && fields}
        {kind === 'field' && !isLoading && dataSets.length === 0 && (
          <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noDataSets')}>
            <Button size="small" onClick={onAddData}>
              {t('addData')}
            </Button>
          </Empty>
        )}
        {kind === 'component' &&
          components.map(({ id, name, config: { chartType } }) => (
            <button key={id} className="yqt-document-resource" {...offered({ kind: 'component', id, name })}>
              <img src={pictureOf(chartType)} alt="" draggable={false} />
              <span>{name}</span>
            </button>
          ))}
        {kind === 'component' && components.length === 0 && (
          <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noComponents')} />
        )}
      </div>
    </section>
  );
});

/** Dimensions before measures, or all as the data set has them. */
const sorted = (fields: readonly DatasheetColumn[], isByType: boolean): readonly DatasheetColumn[] =>
  isByType ? fields.toSorted((one, other) => Number(isMeasureColumn(one)) - Number(isMeasureColumn(other))) : fields;

interface DataSetFieldsProps {
  dataSet: AdHocDataSet;
  fields: readonly DatasheetColumn[];
  /**
   * Gives the button props for one field. The parent supplies it, since the resource also needs
   * the data set's id and name and the parent's onInsert.
   */
  offered(field: DatasheetColumn): object;
}

function DataSetFields({ dataSet, fields, offered }: DataSetFieldsProps) {
  // Each data set folds on its own and starts open. The state is lost when the section is
  // unmounted, as when the user looks at the components or narrows the scope to another data set,
  // and it is open again afterwards.
  const [isOpen, setOpen] = useState(true);
  return (
    <section>
      <button type="button" className="yqt-document-data-set" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <CaretDownOutlined rotate={isOpen ? 0 : -90} />
        <span>{dataSet.name}</span>
      </button>
      {isOpen &&
        fields.map((field) => (
          <button key={field.o_name} className="yqt-document-resource" {...offered(field)}>
            <i aria-hidden>{isMeasureColumn(field) ? '#' : 'T'}</i>
            <span>{nameOf(field)}</span>
          </button>
        ))}
    </section>
  );
}
