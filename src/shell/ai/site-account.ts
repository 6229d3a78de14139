/** What the account's script offers. It is one of the site's own, and comes after the editor. */
interface SiteAccount {
  /** `null` until the site has told; `clientId` is empty where the site has no accounts. */
  me(): { clientId?: string } | null;
  /** Whether people have seen a dialog about this refusal. */
  settled(answer: Response): boolean;
}

export const siteAccount = () => (globalThis as { __account?: SiteAccount }).__account;
