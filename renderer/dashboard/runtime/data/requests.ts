import { biDataConfig } from '../../../charts/core/server/biData';
import { shareUid } from '../../../charts/core/server/shareUid';
import type { DataRequest, DataSource } from '../../../contracts/dashboard';
import type { DataBlock, Id } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import type { RequestParameter } from '../routing/filters';
import { isOnServer, isStored } from './parameters';

/** The answers that one load has got already, by what was asked. */
export type Answers = Map<string, Promise<DataBlock | undefined>>;

/** The rows of datasets, read once and shared by all that ask for the same. */
export class Requests {
  readonly #underWay: Answers = new Map();
  readonly #stored = new WeakMap<DataSource, DataBlock>();
  readonly #refused = new Map<Id, number>();

  constructor(private readonly hostRequest: () => DataRequest | undefined) {}

  /** Nothing when the dataset could not be read, or is of a kind that dashboards don't load. */
  read(
    source: DataSource,
    params: readonly RequestParameter[] = [],
    row = 0,
    answers: Answers = new Map(),
  ): Promise<DataBlock | undefined> {
    if (isStored(source)) return Promise.resolve(this.#storedRows(source));
    if (!isOnServer(source) || !source.id) return Promise.resolve(undefined);
    const key = JSON.stringify([source.id, params, row]);
    const answer = answers.get(key) ?? this.#underWay.get(key) ?? this.#ask(key, source.id, params, row);
    answers.set(key, answer);
    return answer;
  }

  /** Why another try for a dataset would not help: its reader lacks the right to it, or it was deleted. */
  refusal(id: Id): 'meiyoushujuquanxian' | 'shujubiaoyishanchu' | undefined {
    const status = this.#refused.get(id);
    return status === 403 ? 'meiyoushujuquanxian' : status === 404 ? 'shujubiaoyishanchu' : undefined;
  }

  #ask(key: string, id: Id, params: readonly RequestParameter[], row: number) {
    const answer = this.#send(id, params, row).finally(() => this.#underWay.delete(key));
    this.#underWay.set(key, answer);
    return answer;
  }

  async #send(id: Id, params: readonly RequestParameter[], row: number) {
    const request = this.hostRequest();
    const send =
      request &&
      (async (body: Parameters<DataRequest>[0]) => {
        this.#refused.delete(id);
        try {
          return await request(body, shareUid() || undefined);
        } catch (failure) {
          const { status } = (failure as { response?: { status?: number } })?.response ?? {};
          if (status === 403 || status === 404) this.#refused.set(id, status);
          throw failure;
        }
      });
    return (await biDataConfig(id, null, params, {}, row, send)).response_data;
  }

  #storedRows(source: DataSource): DataBlock {
    const known = this.#stored.get(source);
    if (known) return known;
    const rows = (Array.isArray(source.response_data) ? source.response_data : []).filter(isRecord);
    const columns = [...new Set(rows.flatMap((row) => Object.keys(row)))];
    const block = { columns, data: rows.map((row) => columns.map((column) => row[column])) };
    this.#stored.set(source, block);
    return block;
  }
}
