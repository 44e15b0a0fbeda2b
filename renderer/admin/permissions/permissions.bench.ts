/*
 * Measures the work between a parsed answer and the first rows with their padlocks: indexing the
 * verdicts and the targets, flattening the tree and looking up states. Test data is made once,
 * outside the measured run.
 */
import { bench } from '../../../e2e/kit/bench';
import type { TargetKey } from '../../contracts/grants';
import type { EffectivePermission } from '../../services/permission';
import { getPermissionsKey } from './catalogue';
import { buildPermissionResourceTree, indexTargets } from './resourceTree';
import { openRows } from './TreeTable';
import { indexVerdicts, stateOfVerdict } from './verdicts';

const codes = getPermissionsKey('portal_content');
const verdict = { allowed: true, source: { principalType: 'department', inherited: true } };
const capabilities = Object.fromEntries(codes.map((code) => [code, verdict]));

/** 20,000 resources in 200 folders. */
const nodes = Array.from({ length: 20_200 }, (_, id) => ({
  id,
  name: `资源 ${id}`,
  nodeType: id < 200 ? 'folder' : 'resource',
  parentId: id < 200 ? null : id % 200,
  metadata: { type: 1, pcShow: true, mobileShow: true },
}));
const text = JSON.stringify(nodes.map((resource) => ({ resource, capabilities, special: null })));
/**
 * Ids 0 to 199 are folders, and the rest go by id modulo 200: resource 450 lies in folder 50, and
 * each folder gets 100.
 */
const roots = buildPermissionResourceTree(nodes);
const items: EffectivePermission[] = JSON.parse(text);
const keyOf = ({ key }: { key: TargetKey }) => key;

bench(`rows of ${nodes.length} resources with seven codes`, {
  run() {
    const verdicts = indexVerdicts(items);
    indexTargets(roots);
    // undefined opens everything, the largest list that openRows can give.
    const { rows } = openRows(roots, keyOf, undefined);
    // States are looked up for 40 rows only, which makes 280 lookups with seven codes.
    return rows.slice(0, 40).map(({ key }) => codes.map((code) => stateOfVerdict(verdicts.get(key), code)));
  },
  baseline: () => JSON.parse(text),
  goal: "at most 1.5 times the reading of the answer's text",
});
