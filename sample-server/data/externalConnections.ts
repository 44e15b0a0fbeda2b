/** The kinds of outside applications that the platform reaches, and the company's connections to them. */

const text = (title: string, more: object = {}) => ({ type: 'string', title, ...more });
/**
 * The format 'password' is what sets these fields apart from ordinary text in the schemas.
 */
const secret = (title: string) => text(title, { format: 'password' });

/**
 * The same object stands in the runtime options of three types; office_app has no such options.
 */
const timeout = { type: 'integer', title: '超时（秒）', default: 30 };

/**
 * Each type describes three separate forms: the configuration, the credentials and the runtime
 * options. A stored connection names its type by key and keeps its data in the same three parts.
 * The credentials differ in depth: http_api puts them one level down under values, because their
 * names vary with credential_fields, while the other types have fixed names at the top level.
 */
export const connectionTypes = [
  {
    key: 'http_api',
    name: 'HTTP API',
    description: '通过接口地址和认证方式访问外部系统',
    config_schema: {
      properties: {
        base_url: text('接口地址'),
        headers: { type: 'object', title: '公共请求头', default: {} },
        auth: { $ref: '#/definitions/Auth' },
        credential_fields: { type: 'array', title: '凭证字段', default: [] },
      },
      required: ['base_url'],
    },
    credential_schema: { properties: { values: { type: 'object', title: '凭证', default: {} } } },
    runtime_options_schema: {
      properties: { timeout, retries: { type: 'integer', title: '失败重试次数', default: 2 } },
    },
  },
  {
    key: 'mcp_server',
    name: 'MCP 工具服务',
    description: '智能体可以调用其中的工具',
    config_schema: {
      properties: {
        transport_type: text('传输方式', { enum: ['http', 'sse', 'stdio'] }),
        url: text('服务地址'),
        command: text('启动命令'),
        args: { type: 'array', title: '命令参数', default: [] },
      },
    },
    credential_schema: { properties: { token: secret('访问令牌') } },
    runtime_options_schema: { properties: { timeout } },
  },
  {
    key: 'office_app',
    name: '办公应用',
    description: '通讯录、消息与审批',
    oauth: true,
    contacts: true,
    config_schema: { properties: { corp_id: text('企业 ID'), agent_id: text('应用 ID') }, required: ['corp_id'] },
    credential_schema: { properties: { secret: secret('应用密钥') }, required: ['secret'] },
    runtime_options_schema: { properties: {} },
  },
  {
    key: 'mail',
    name: '邮件服务器',
    description: '从这里发出通知邮件',
    config_schema: { properties: { host: text('服务器'), address: text('发件地址') }, required: ['host', 'address'] },
    credential_schema: { properties: { password: secret('密码') }, required: ['password'] },
    runtime_options_schema: { properties: { timeout } },
  },
];

/**
 * Credentials are kept apart from config, so the configuration can be handled without them. For
 * http_api, config.credential_fields lists the keys that credentials.values holds.
 */
export interface StoredExternalConnection {
  id: number;
  organisation: number;
  /**
   * None of the connections below sets an owner; they all have the scope 'org'.
   */
  owner?: number;
  name: string;
  slug: string;
  description: string;
  /**
   * The key of an entry in connectionTypes. As a plain string it is not checked by the compiler,
   * so a misspelt key goes unnoticed.
   */
  connection_type: string;
  scope: 'org' | 'user';
  is_active: boolean;
  revision: number;
  config: Record<string, unknown>;
  credentials: Record<string, unknown>;
  runtime_options: Record<string, unknown>;
  /**
   * Optional, so a reader has to cope with a connection that has no result yet.
   */
  last_test_status?: 'success' | 'failed';
  updated_at: string;
}

/**
 * Without code the script is empty, as for the mode 'none'.
 */
const script = (mode: string, code = '') => ({ mode, language: 'python', script_version: 1, script: code });
/**
 * Spread into every auth configuration below. The spread copies only the top level, so the
 * connections share the objects inside, and changing request_signer in one would change it in all.
 */
const sections = {
  request_parameters: [],
  request_signer: script('none'),
  response_classifier: { ...script('rules'), rules: [], default_result: 'auto' },
};
/**
 * The prefix is left out because it differs: empty for the fixed token, 'Bearer' for the fetched
 * one.
 */
const header = { location: 'header', name: 'Authorization', template: '' };
/**
 * Whether a field is secret follows from its type. The App Key is passed as 'text' and so is not
 * secret, while the App Secret takes the default 'password' and is.
 */
const field = (key: string, label: string, type = 'password') => ({
  key,
  label,
  type,
  required: true,
  secret: type === 'password',
});

/**
 * Python kept as text; nothing here runs it. Line breaks and indentation inside the template
 * string belong to the script, so reformatting must leave them alone.
 */
const TOKEN_SCRIPT = `def get_token(context):
    answer = context.http.post("/oauth/token", json=context.credentials)
    return {"token": answer["access_token"], "expires_in": answer["expires_in"]}
`;

/**
 * Entries state only what is special about them. The final map puts the defaults first and the
 * entry last, so own values win: three entries without a connection_type become http_api. Ids
 * follow the position, from 1 to 8, and position 2, the document search with id 3, is the one that
 * is inactive and failed its test. An entry inserted before it would shift the ids and move that
 * state to another connection, so add new ones at the end.
 */
export const externalConnections = (updated_at: string): StoredExternalConnection[] =>
  (
    [
      {
        name: '物流跟踪接口',
        slug: 'logistics',
        description: '按运单号查询配送进度',
        config: {
          base_url: 'https://api.logistics.example/v2',
          headers: {},
          auth: { mode: 'static_token', token_placement: { ...header, prefix: '' }, ...sections },
          credential_fields: [field('token', 'Token')],
        },
        credentials: { values: { token: 'demo-logistics-token' } },
      },
      {
        name: '电商平台订单',
        slug: 'shop-orders',
        description: '每小时读取新订单，令牌两小时有效',
        config: {
          base_url: 'https://open.shop.example',
          headers: { 'X-Client': 'yunling' },
          auth: {
            mode: 'dynamic_token',
            token_placement: { ...header, prefix: 'Bearer' },
            token_provider: { ...script('script', TOKEN_SCRIPT), default_ttl_seconds: 7200 },
            ...sections,
          },
          credential_fields: [field('app_key', 'App Key', 'text'), field('app_secret', 'App Secret')],
        },
        credentials: { values: { app_key: 'yunling', app_secret: 'demo-shop-secret' } },
      },
      {
        name: '文档检索工具',
        slug: 'doc-tools',
        description: '',
        connection_type: 'mcp_server',
        config: { transport_type: 'http', url: 'https://tools.yunling.example/mcp', command: '', args: [] },
        credentials: { token: 'demo-tool-token' },
      },
      {
        name: '企业通讯录',
        slug: 'contacts',
        description: '部门与成员',
        connection_type: 'office_app',
        config: { corp_id: 'yunling', agent_id: '1000002' },
        credentials: { secret: 'demo-office-secret' },
      },
      {
        name: '汇率服务',
        slug: 'rates',
        description: '两张数据表从这里读取汇率',
        config: {
          base_url: 'https://rates.example/api',
          headers: {},
          auth: {
            mode: 'api_key',
            placement: { location: 'query', name: 'key', value_template: '{{credentials.rate_key}}' },
            ...sections,
          },
          credential_fields: [field('rate_key', 'API Key')],
        },
        credentials: { values: { rate_key: 'demo-rate-key' } },
      },
      {
        name: '通知邮箱',
        slug: 'mail',
        description: '每日报表从这里发出',
        connection_type: 'mail',
        config: { host: 'smtp.yunling.example', address: 'reports@yunling.example' },
        credentials: { password: 'demo-mail-password' },
      },
      ...['钉钉助手', '飞书助手'].map((name, place) => ({
        name,
        slug: `assistant-${place + 1}`,
        description: '向员工推送消息',
        connection_type: 'office_app',
        config: { corp_id: 'yunling', agent_id: `100000${place + 3}` },
        credentials: { secret: 'demo-assistant-secret' },
      })),
    ] satisfies Partial<StoredExternalConnection>[]
  ).map((connection, place) => ({
    connection_type: 'http_api',
    id: place + 1,
    organisation: 1,
    scope: 'org',
    is_active: place !== 2,
    revision: 3,
    runtime_options: { timeout: 30, retries: 2 },
    last_test_status: place === 2 ? 'failed' : 'success',
    updated_at,
    ...connection,
  }));
