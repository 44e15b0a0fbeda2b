import type { ExplicitPermission, GrantRecord, PrincipalType, TargetKey } from '../../renderer/contracts/grants';
import type { Id } from '../../renderer/contracts/widget';
import type { SampleGrant } from '../data/grants';

/** "user:102" */
export type PrincipalKey = `${PrincipalType}:${string}`;

/** One module of one organisation: ids mean something only there. */
export interface Realm {
  organisation: number;
  module: string;
}

export interface Verdict {
  allowed: boolean;
  source: { principalType: PrincipalType | null; principalName?: string; inherited: boolean };
  /** Those who have decided together, such as several roles. */
  by: PrincipalKey[];
}

/** Who was given or denied what. */
export class GrantBook {
  #grants = new Map<string, SampleGrant & ExplicitPermission>();
  #lastId = 0;

  constructor(grants: readonly SampleGrant[]) {
    for (const grant of grants) this.#put(grant);
  }

  /** All who have been given or denied anything. */
  principals(): ReadonlySet<PrincipalKey> {
    const keys = [...this.#grants.values()].map(({ principal_type, principal_id }) => {
      return `${principal_type}:${principal_id}` as PrincipalKey;
    });
    return new Set(keys);
  }

  find({ organisation, module }: Realm, principal: PrincipalKey, target: TargetKey): ExplicitPermission | undefined {
    return this.#grants.get(`${organisation}/${module}/${principal}/${target}`);
  }

  list(realm: Realm, isWanted: (grant: ExplicitPermission) => boolean): ExplicitPermission[] {
    return [...this.#grants.values()]
      .filter((grant) => grant.organisation === realm.organisation && grant.module === realm.module && isWanted(grant))
      .map(({ organisation: _organisation, module: _module, ...grant }) => grant);
  }

  /** Sets codes and rules; null takes one away, and with the last one the grant goes. */
  change(realm: Realm, principal: { type: PrincipalType; id: Id }, target: TargetOfChange, change: GrantRecord): void {
    const targetKey: TargetKey = `${target.targetType}:${target.instanceId}`;
    const known = this.find(realm, `${principal.type}:${principal.id}`, targetKey);
    const entries = Object.entries({ ...known?.permissions, ...change }).filter(([, value]) => value !== null);
    this.#put({
      ...realm,
      principal_type: principal.type,
      principal_id: principal.id,
      target_type: target.targetType,
      instance_id: target.instanceId,
      permissions: Object.fromEntries(entries),
    });
  }

  /** Gives a copy what was set for the original. */
  copy(realm: Realm, original: Id, copy: Id): void {
    const own = this.list(
      realm,
      (grant) => grant.target_type === 'resource' && String(grant.instance_id) === `${original}`,
    );
    for (const { principal_type: type, principal_id: id, permissions } of own) {
      this.change(realm, { type, id }, { targetType: 'resource', instanceId: copy }, structuredClone(permissions));
    }
  }

  /**
   * What decides about a code. `path` begins with the names of the target itself, then those of each folder around it;
   * `principals` begins with those who count most.
   */
  decide(realm: Realm, code: string, path: TargetKey[][], principals: PrincipalKey[][]): Verdict | undefined {
    for (const [depth, names] of path.entries()) {
      for (const target of names) {
        for (const equals of principals) {
          const values = equals.flatMap((principal) => this.find(realm, principal, target)?.permissions[code] ?? []);
          if (values.length === 0) continue;
          const principalType = equals[0]!.split(':')[0] as PrincipalType;
          const by = equals.filter((principal) => this.find(realm, principal, target)?.permissions[code]);
          return { allowed: !values.includes('deny'), source: { principalType, inherited: depth > 0 }, by };
        }
      }
    }
    return undefined;
  }

  /** Changes the grants unless that would lead to a state that `isAllowed` refuses. */
  tryChange<Answer>(change: () => Answer, isAllowed: () => boolean): Answer | undefined {
    const before = new Map(this.#grants);
    const answer = change();
    if (isAllowed()) return answer;
    this.#grants = before;
    return undefined;
  }

  #put(grant: SampleGrant): void {
    const { organisation, module, principal_type, principal_id, target_type, instance_id } = grant;
    const key = `${organisation}/${module}/${principal_type}:${principal_id}/${target_type}:${instance_id}`;
    if (Object.keys(grant.permissions).length === 0) return void this.#grants.delete(key);
    this.#lastId += 1;
    this.#grants.set(key, { ...grant, id: this.#grants.get(key)?.id ?? this.#lastId });
  }
}

interface TargetOfChange {
  targetType: 'folder' | 'resource';
  instanceId: Id;
}
