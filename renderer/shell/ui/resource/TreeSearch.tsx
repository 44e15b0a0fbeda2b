import { FilterOutlined } from '@ant-design/icons';
import { Badge, Button, Radio } from 'antd';
import { SearchFilter } from '../list/SearchFilter';
import { ChoicePanel } from '../menu/ChoicePanel';
import './resource.css';

interface FilterGroup<Filter> {
  name: keyof Filter & string;
  title: string;
  options: { value: string; label: string }[];
}

interface FilterProps<Filter> {
  label: string;
  groups: FilterGroup<Filter>[];
  value: Filter;
  /** What shows without a filter; the button marks every other choice. */
  usual: Filter;
  onChange(value: NoInfer<Filter>): void;
}

/** The choices beside the search field of a tree: where it looks, what shows, in which order. */
function FilterButton<Filter extends object>(props: FilterProps<Filter>) {
  const { label, groups, value, usual, onChange } = props;
  const content = groups.map(({ name, title, options }) => (
    <section key={name} className="yqt-tree-filter">
      <h4>{title}</h4>
      <Radio.Group
        vertical
        value={value[name]}
        options={options}
        onChange={({ target }) => onChange({ ...value, [name]: target.value })}
      />
    </section>
  ));
  return (
    <ChoicePanel placement="bottomRight" content={() => content}>
      <Badge dot={groups.some(({ name }) => value[name] !== usual[name])} offset={[-6, 6]}>
        <Button type="text" icon={<FilterOutlined />} aria-label={label} />
      </Badge>
    </ChoicePanel>
  );
}

interface TreeSearchProps<Filter> {
  placeholder: string;
  onSearch(text: string): void;
  filter?: FilterProps<Filter>;
}

/** The search field of a tree, with its filter beside it. */
export const TreeSearch = <Filter extends object>({ placeholder, onSearch, filter }: TreeSearchProps<Filter>) => (
  <span className="yqt-tree-search">
    <SearchFilter placeholder={placeholder} onSearch={onSearch} />
    {filter && <FilterButton {...filter} />}
  </span>
);
