/** What the host process tells a window when it opens it. */
export type WindowProcessArguments = {
  readonly appVersion: string | null;
  readonly deviceId: string | null;
  readonly apiBaseUrl: string | null;
  readonly marketplaceOrigins: string | null;
  readonly isExecutorWindow: boolean;
};

const PREFIX_BY_FIELD = {
  appVersion: '--selvio-app-version=',
  deviceId: '--selvio-device-id=',
  apiBaseUrl: '--selvio-api-base-url=',
  marketplaceOrigins: '--selvio-marketplace-origins=',
} as const;

const EXECUTOR_WINDOW_ARGUMENT = '--selvio-executor-window';

export function windowProcessArgumentsOf(values: WindowProcessArguments): string[] {
  const texts = Object.entries(PREFIX_BY_FIELD).flatMap(([field, prefix]) => {
    const value = values[field as keyof typeof PREFIX_BY_FIELD]; // the keys of the table above
    return value === null ? [] : [prefix + value];
  });
  return values.isExecutorWindow ? [...texts, EXECUTOR_WINDOW_ARGUMENT] : texts;
}

export function readWindowProcessArguments(argv: readonly string[]): WindowProcessArguments {
  const textAfter = (prefix: string): string | null => {
    const text = argv.find((argument) => argument.startsWith(prefix))?.slice(prefix.length);
    return text || null;
  };
  return {
    appVersion: textAfter(PREFIX_BY_FIELD.appVersion),
    deviceId: textAfter(PREFIX_BY_FIELD.deviceId),
    apiBaseUrl: textAfter(PREFIX_BY_FIELD.apiBaseUrl),
    marketplaceOrigins: textAfter(PREFIX_BY_FIELD.marketplaceOrigins),
    isExecutorWindow: argv.includes(EXECUTOR_WINDOW_ARGUMENT),
  };
}
