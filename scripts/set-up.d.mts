export function setUp(
  root: string,
  options?: {
    /** Without them only the packages are brought. */
    tools?: boolean;
    /** Where a Mac's browser is loaded from, when not from its maker. */
    browserAddress?: string;
  },
): Promise<string>;
