export function isDevelopmentBundle(environmentName: string | undefined): boolean {
  return environmentName === 'development' || environmentName === 'test';
}
