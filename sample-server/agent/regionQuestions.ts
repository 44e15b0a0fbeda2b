/** What the sample agent asks before it goes on. */
export const regionQuestion = {
  id: 'range',
  header: '范围',
  question: '分析哪个区域？',
  options: [
    { label: '华东', value: 'east', description: '5 省 1 市' },
    { label: '华南', value: 'south' },
  ],
  multi_select: false,
  allow_free_text: true,
  required: true,
};

/**
 * Differs from the region question in all three rules: several options may be picked, free text is
 * not allowed, and an answer is not required.
 */
export const metricsQuestion = {
  id: 'metrics',
  header: '指标',
  question: '看哪些指标？',
  options: [
    { label: '销售额', value: 'amount' },
    { label: '利润', value: 'profit' },
  ],
  multi_select: true,
  allow_free_text: false,
  required: false,
};

export const regionQuestions = [regionQuestion, metricsQuestion];
