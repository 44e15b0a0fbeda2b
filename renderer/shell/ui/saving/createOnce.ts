/** Making new records when an answer may get lost: the server may have stored what the page thinks has failed. */
import isEqual from 'lodash/isEqual';
import { useRef } from 'react';
import { failureStatus } from '../../core/failures';
import { i18n } from '../../core/translations';
import { showConfirm } from '../dialog/showConfirm';

interface Creation<Values, Made> {
  send(values: Values): Promise<Made>;
  /** The record that the server has made of these values, if it has. */
  find(values: Values): Promise<Made | undefined>;
}

/** A refusal is an answer; a gateway's word that the server gave none is not. */
function isLost(failure: unknown): boolean {
  const status = failureStatus(failure);
  return status === undefined || status >= 500;
}

/**
 * Gives a function that makes one record. After a try without an answer the next one first looks whether the record has
 * arrived, and asks before it makes a second one. Gives the record, and nothing when the user wants no other one but has
 * changed values since.
 */
export function useCreateOnce<Values, Made>({ send, find }: Creation<Values, Made>) {
  const lost = useRef<{ values: Values }>(undefined);
  return async (values: Values): Promise<Made | undefined> => {
    const before = lost.current;
    const arrived = before && (await find(before.values));
    if (before && arrived !== undefined && !(await wantsAnother())) {
      return isEqual(before.values, values) ? arrived : undefined;
    }
    try {
      const made = await send(values);
      lost.current = undefined;
      return made;
    } catch (failure) {
      if (isLost(failure)) lost.current = { values };
      throw failure;
    }
  };
}

const wantsAnother = (): Promise<boolean> =>
  new Promise((resolve) => {
    showConfirm({
      title: i18n.t('common:savedBefore.title'),
      content: i18n.t('common:savedBefore.content'),
      okText: i18n.t('common:savedBefore.again'),
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
  });
