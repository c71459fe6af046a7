/** The account that every marketplace knows. */
export const DEMO_ACCOUNT = {
  mailAddress: 'seller@selvio.example',
  password: 'selvio-local',
  accountId: '100200300',
  displayName: 'セルビオの店',
} as const;
