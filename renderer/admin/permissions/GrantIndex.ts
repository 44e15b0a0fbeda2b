/** Which grants bear on a target, and what follows from them: the same rules by which the server decides. */
import type { ExplicitPermission, GrantRecord, PrincipalType, TargetKey } from '../../contracts/grants';
import type { Id } from '../../contracts/widget';
import type { UsualCodes } from '../../shell/core/explicitPermissions';
import type { TargetNode, TargetPlace } from './resourceTree';

export interface Principal {
  type: PrincipalType;
  id: Id;
}

/** The names of a target, its own kind first. */
type Names = readonly TargetKey[];

/** The names of a target and of the folders around it, the target's first. */
export type TargetPath = readonly Names[];

/**
 * Folders and resources are numbered apart, but an earlier version mixed the two up in grants. The other kind counts where
 * the module has no such node.
 */
export function pathOf({ node, folders }: TargetPlace, known: ReadonlyMap<TargetKey, unknown>): TargetPath {
  const namesOf = ({ key, id, isGroup }: TargetNode): Names => {
    const other: TargetKey = `${isGroup ? 'resource' : 'folder'}:${id}`;
    return known.has(other) ? [key] : [key, other];
  };
  return [namesOf(node), ...folders.map(namesOf)];
}

/** Finds the grant of a principal on a target. */
export class GrantIndex {
  readonly #grants = new Map<string, ExplicitPermission>();

  constructor(
    grants: readonly ExplicitPermission[],
    private readonly usual?: UsualCodes,
  ) {
    for (const grant of grants) {
      const { principal_type: type, principal_id: id, target_type, instance_id } = grant;
      this.#grants.set(keyOf({ type, id }, `${target_type}:${instance_id}`), grant);
    }
  }

  /** Those that a principal has on the target itself; the one under the target's own name comes first. */
  on(principal: Principal, [names = []]: TargetPath): ExplicitPermission[] {
    return names.flatMap((name) => this.#grants.get(keyOf(principal, name)) ?? []);
  }

  /**
   * What decides about a code: the deepest target on which one of the principals sets it, and there the first of them.
   * A department comes with those above it, the nearest first.
   */
  stateOf(principals: readonly Principal[], path: TargetPath, code: string): CodeState {
    for (const [depth, names] of path.entries()) {
      for (const name of names) {
        for (const [distance, principal] of principals.entries()) {
          const value = this.#grants.get(keyOf(principal, name))?.permissions[code];
          if (value !== 'allow' && value !== 'deny') continue;
          return { allowed: value === 'allow', source: depth === 0 && distance === 0 ? 'own' : 'above' };
        }
      }
    }
    const [[target] = []] = path;
    const usual = this.usual?.[target ?? ''] ?? this.usual?.[`${principals[0]?.type}:${principals[0]?.id}`];
    return { allowed: (usual ?? this.usualCodes)?.includes(code) ?? false, source: 'unset' };
  }

  /** What is allowed in general where nobody has set anything; undefined where the server doesn't tell. */
  get usualCodes(): readonly string[] | undefined {
    return this.usual?.['*'];
  }
}

/** What holds for a code. */
export interface CodeState {
  allowed: boolean;
  /**
   * Set right here, on a folder or a department above, or for a department or a role of a user. "usual" is what holds for
   * a user without any grant; with "unset" other grants of each member decide, or that rule, which `allowed` follows.
   */
  source: 'own' | 'above' | 'department' | 'role' | 'usual' | 'unset';
  /** The department or role that has decided. */
  from?: string;
}

const keyOf = ({ type, id }: Principal, target: TargetKey) => `${type}:${id}/${target}`;

/** The grants on a target as one record. */
export function mergedGrant(grants: readonly ExplicitPermission[]): GrantRecord {
  return Object.assign({}, ...grants.toReversed().map(({ permissions }) => permissions));
}

/** The codes that a grant sets, without its rules. */
export function ownCodes(grant: GrantRecord, codes: readonly string[]): GrantRecord {
  return Object.fromEntries(codes.filter((code) => grant[code]).map((code) => [code, grant[code]]));
}
