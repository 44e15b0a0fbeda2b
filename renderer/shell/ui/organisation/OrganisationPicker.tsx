/*
 * Draws a tree for choosing departments or people, and keeps what it reads on the way.
 * `OrganisationPicker` finds the shared data and passes it to `Picker`, which builds `rows` from
 * it: the department tree, departments with their people, or a flat list of found people. Opening
 * a department reads its people into `members`, from which the rows are built anew. Row values are
 * texts, and department rows carry a prefix when people are to be chosen, so that the two kinds of
 * id cannot collide in one tree.
 */
import { ApartmentOutlined, UserOutlined } from '@ant-design/icons';
import { TreeSelect } from 'antd';
import { type CSSProperties, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { normalizeListResponse } from '../../../kernel/records';
import { type Department, readDepartmentUsers } from '../../../services/organisation';
import type { User } from '../../core/auth';
import { getUserDisplayLabel, getUserDisplayName } from '../userName';
import { computeIndeterminate, filterTree, filterTreeByScope, keywordsOf } from './departments';
import { idsOf, type OrganisationKind, type OrganisationValue } from './OrganisationNames';
import { toPeople } from './parsePeople';
import type { People } from './people';
import { type SharedData, SharedDataContext, SharedDataProvider } from './SharedDataProvider';
import './organisation.css';

export interface OrganisationPickerProps {
  kind: OrganisationKind;
  multiple?: boolean;
  value?: OrganisationValue;
  /** With the ids as texts: a list of them with `multiple`, else one or nothing. */
  onChange?(value: string | string[] | undefined): void;
  /** Only these departments, with all below them and the people in them. */
  allowed?: readonly Id[];
  id?: string;
  disabled?: boolean;
  placeholder?: string;
  className?: string;
  style?: CSSProperties;
  'aria-label'?: string;
}

interface Row {
  value: string;
  title: ReactNode;
  name: string;
  selectable?: boolean;
  checkable?: boolean;
  isLeaf?: boolean;
  children?: Row[];
}

interface Chosen {
  value: string;
  label?: ReactNode;
  halfChecked?: boolean;
}

/**
 * Both the height of one row and, times nine, of the open list: 288 pixels.
 */
const ROW_HEIGHT = 32;
/** Nobody reads on; another letter says more. */
const MOST_FOUND = 100;
/** Departments and people are numbered apart. */
const DEPARTMENT = 'department:';

/**
 * Departments or people of the organisation, one or several. Names come from the `SharedDataProvider` around it, or from
 * one of its own; the people of a department are read when it is opened.
 */
export function OrganisationPicker(props: OrganisationPickerProps) {
  const shared = useContext(SharedDataContext);
  if (shared) return <Picker {...props} {...shared} />;
  return (
    <SharedDataProvider>
      <SharedDataContext.Consumer>{(own) => own && <Picker {...props} {...own} />}</SharedDataContext.Consumer>
    </SharedDataProvider>
  );
}

function Picker(props: OrganisationPickerProps & SharedData) {
  const { kind, multiple, value, onChange, allowed, placeholder, className, id, disabled, style } = props;
  const { deptTree, deptTreeLoading, userMap, people: everybody, deptNameMap } = props;
  const { t } = useTranslation('components/organisation');
  const [search, setSearch] = useState('');
  const [members, setMembers] = useState<Readonly<Record<string, User[]>>>({});
  // Departments whose people have been asked for. A ref, so that a second call sees the entry
  // before the next render.
  const asked = useRef(new Set<string>());
  // Undefined until the user opens or closes a branch; until then the defaults at
  // `treeExpandedKeys` hold.
  const [opened, setOpened] = useState<string[]>();
  /** The people of the allowed departments, once somebody searches among them. */
  const [inScope, setInScope] = useState<People>([]);
  const isMember = kind === 'member';
  const ids = useMemo(() => idsOf(value), [value]);

  const departments = useMemo(
    () => (allowed ? filterTreeByScope(deptTree, new Set(allowed.map(String))) : deptTree),
    [deptTree, allowed],
  );
  const rows = useMemo(() => {
    const words = keywordsOf(search);
    if (!isMember) return filterTree(departments, words).map(departmentRow);
    // All people are known by name, whichever departments have been opened.
    if (words.length || !departments.length) {
      // Without words every person passes, which fills the list when there are no departments to
      // open.
      const people = (allowed ? inScope : everybody).filter(({ searchText }) =>
        words.every((word) => searchText.includes(word)),
      );
      // With 130 matches, 100 rows are shown and one more row reports the other 30.
      const found = people.slice(0, MOST_FOUND).map(({ id, shownAs, label }) => personRow(String(id), shownAs, label));
      if (people.length > MOST_FOUND) found.push(moreRow(t('more', { count: people.length - MOST_FOUND })));
      return found;
    }
    // One set for the whole walk, so that a person in two branches gets one row; the tree needs
    // distinct values.
    const listed = new Set<string>();
    return departments.map((department) => branchRow(department, members, listed));
  }, [isMember, departments, members, search, everybody, allowed, inScope, t]);
  // A boolean, so the people of the scope are read when a search begins and not again with each
  // letter.
  const isSearchInScope = isMember && Boolean(allowed && search);
  useEffect(() => {
    if (isSearchInScope && allowed) fetchUsersByDepts(allowed).then((people) => setInScope(toPeople(people)));
  }, [isSearchInScope, allowed]);
  const firstRows = useMemo(() => rows.map((row) => row.value), [rows]);
  // While departments are searched, all branches that remain are open, whatever the user had
  // opened before.
  const branches = useMemo(() => (search && !isMember ? branchesOf(rows) : undefined), [search, isMember, rows]);

  const nameOf = (id: string) => (isMember ? userMap : deptNameMap)[id] ?? id;
  // Strict checking leaves parents unmarked, so the half-checked ones are worked out here. Chosen
  // departments are taken out, or they would stand twice in the value.
  const half = useMemo(() => {
    const selected = new Set(ids);
    const found = multiple && !isMember ? computeIndeterminate(departments, selected) : [];
    return [...found].filter((department) => !selected.has(department));
  }, [multiple, isMember, departments, ids]);
  const shown: Chosen[] = [
    ...ids.map((chosen) => ({ value: chosen, label: nameOf(chosen) })),
    ...half.map((department) => ({ value: department, halfChecked: true })),
  ];

  async function readMembers(department: string): Promise<void> {
    if (asked.current.has(department)) return;
    // Marked before the wait, as each expansion passes all open keys again.
    asked.current.add(department);
    try {
      const users = normalizeListResponse<User>(await readDepartmentUsers(department));
      setMembers((known) => ({ ...known, [department]: users }));
    } catch {
      asked.current.delete(department); // its next opening tries again
    }
  }

  return (
    <TreeSelect<Chosen | Chosen[] | undefined, Row>
      id={id}
      aria-label={props['aria-label']}
      className={`yqt-organisation-picker ${className ?? ''}`}
      style={style}
      disabled={disabled}
      loading={deptTreeLoading}
      placeholder={placeholder ?? t(isMember ? 'chooseMember' : 'chooseDepartment')}
      notFoundContent={deptTreeLoading ? t('loading') : t('nothingFound')}
      allowClear
      labelInValue
      treeCheckable={multiple}
      treeCheckStrictly={multiple}
      maxTagCount="responsive"
      listItemHeight={ROW_HEIGHT}
      listHeight={ROW_HEIGHT * 9}
      popupMatchSelectWidth={280}
      treeExpandAction={isMember ? 'click' : false}
      treeNodeLabelProp="name"
      showSearch={{ searchValue: search, onSearch: setSearch, filterTreeNode: false, autoClearSearchValue: false }}
      onOpenChange={(isOpen) => {
        // The text stays after a choice, so that several can be picked from one search; closing
        // clears it.
        if (!isOpen) setSearch('');
      }}
      treeData={rows}
      treeExpandedKeys={branches ?? opened ?? (isMember ? [] : firstRows)}
      onTreeExpand={(keys) => {
        setOpened(keys.map(String));
        if (!isMember) return;
        // "department:12" becomes "12", the key under which `members` keeps its people.
        for (const key of keys) void readMembers(String(key).slice(DEPARTMENT.length));
      }}
      value={multiple ? shown : shown[0]}
      onChange={(next) => {
        // Clearing gives undefined here, and an empty list with `multiple`.
        if (!multiple) return onChange?.((next as Chosen | undefined)?.value);
        const list = (next as Chosen[] | undefined) ?? [];
        // The half-checked entries were added for display only and would otherwise be reported as
        // chosen.
        onChange?.(list.filter(({ halfChecked }) => !halfChecked).map((entry) => entry.value));
      }}
    />
  );
}

/** Everybody in these departments and below them, each once. */
async function fetchUsersByDepts(departments: readonly Id[]): Promise<User[]> {
  // A department that cannot be read counts as empty, so the answers of the others are still used.
  const read = (id: Id) => readDepartmentUsers(id, { recursive: true, skipErrorMessage: true }).catch(() => []);
  const answers = await Promise.all(departments.map(read));
  const people = answers.flatMap((answer) => normalizeListResponse<User>(answer));
  // The map is keyed by the id as text: someone in two departments keeps the place of the first
  // and the record of the last.
  return [...new Map(people.map((user) => [String(user.id), user])).values()];
}

const withIcon = (icon: ReactNode, name: string) => (
  <span className="yqt-organisation-row">
    {icon}
    {name}
  </span>
);

/**
 * Bare ids without the prefix, since this tree holds departments only and they are what `onChange`
 * reports.
 */
const departmentRow = ({ id, name, subs }: Department): Row => ({
  value: String(id),
  name,
  title: name,
  children: subs?.length ? subs.map(departmentRow) : undefined,
});

const personRow = (id: string, name: string, label: string): Row => ({
  value: id,
  name,
  title: withIcon(<UserOutlined />, label),
  isLeaf: true,
});

/** Says that there are more than the tree shows. */
const moreRow = (text: string): Row => ({
  value: 'more:',
  name: text,
  title: text,
  selectable: false,
  checkable: false,
  isLeaf: true,
});

/** People of several departments stand in the first one that was opened: a tree has each of them once. */
function branchRow(
  { id, name, subs = [] }: Department,
  members: Readonly<Record<string, User[]>>,
  listed: Set<string>,
): Row {
  // Subdepartments are walked before the department's own people, so whoever has been read in both
  // stands in the lower one.
  const below = subs.map((sub) => branchRow(sub, members, listed));
  // Undefined while the people have not been read, unlike an empty list; `isLeaf` below depends on
  // the difference. An unread department without subdepartments has to stay openable, since
  // opening it is what reads its people.
  const people = members[String(id)]?.flatMap((user) => {
    const person = String(user.id);
    if (listed.has(person)) return [];
    listed.add(person);
    return personRow(person, getUserDisplayName(user) ?? person, getUserDisplayLabel(user) || person);
  });
  const children = [...below, ...(people ?? [])];
  return {
    value: `${DEPARTMENT}${id}`,
    name,
    title: withIcon(<ApartmentOutlined />, name),
    selectable: false,
    checkable: false,
    isLeaf: Boolean(people) && !children.length,
    children: children.length ? children : undefined,
  };
}

/**
 * Values of the rows with children, from the top down: for A holding B, and B holding a childless
 * C, it gives A and B.
 */
const branchesOf = (rows: Row[]): string[] =>
  rows.flatMap(({ value, children }) => (children ? [value, ...branchesOf(children)] : []));
