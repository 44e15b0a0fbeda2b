import type { TypeRecord } from '../TypeRecord';
import { Relation } from './Relation';

export const relation: TypeRecord = {
  widget: Relation,
  entries: [
    {
      type: 'Relation',
      category: 'relation',
      displayName: '关系图',
      displayNameEn: 'Relation graph',
      tags: ['graph', 'network', '层级'],
      // The name, the id and the id of the parent.
      dimensions: 3,
      measures: 1,
    },
  ],
};
