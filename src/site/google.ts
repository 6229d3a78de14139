/** Google's own script for signing in. It draws its button by itself, and says who pressed it by a signed text. */
import { Failure, once } from '../base';

interface IdSettings {
  client_id: string;
  callback(answer: { credential: string }): void;
  [setting: string]: unknown;
}
interface TokenClient {
  requestAccessToken(): void;
}
export interface TokenAnswer {
  access_token?: string;
  expires_in?: number | string;
  scope?: string;
  error?: string;
}
interface GoogleAccounts {
  id: {
    initialize(settings: IdSettings): void;
    renderButton(into: HTMLElement, looks: object): void;
    disableAutoSelect(): void;
  };
  oauth2: {
    initTokenClient(settings: {
      client_id: string;
      scope: string;
      hint: string;
      callback(answer: TokenAnswer): void;
      error_callback(error: { type?: string }): void;
    }): TokenClient;
  };
}

const HOST = 'accounts.google.com';
export const GOOGLE_BLOCKED = `Google sign-in couldn’t load. Check your connection or turn off a blocker for ${HOST}, then try again.`;

/** Undefined until somebody has loaded it. */
export const googleAccounts = () =>
  (globalThis as { google?: { accounts?: Partial<GoogleAccounts> } }).google?.accounts as
    | GoogleAccounts
    | undefined;

export const loadGoogle = once(async (): Promise<GoogleAccounts> => {
  // The editor may have loaded it for Drive.
  if (!googleAccounts()?.id) {
    const script = document.createElement('script');
    script.src = `https://${HOST}/gsi/client`;
    await new Promise((resolve, reject) => {
      script.onload = resolve;
      script.onerror = () => reject(new Failure('network'));
      document.head.append(script);
    }).catch((error: unknown) => {
      script.remove();
      throw error;
    });
  }
  const accounts = googleAccounts();
  if (!accounts?.id) throw new Failure('network');
  return accounts;
});

/** The script takes its settings once for each page. */
let received: ((credential: string) => void) | undefined;

/** Draws Google's button. Fails when its script can't be had. */
export async function drawGoogleButton(
  into: HTMLElement,
  clientId: string,
  signedIn: (credential: string) => void,
): Promise<void> {
  const { id } = await loadGoogle();
  if (!into.isConnected) return;
  if (!received) {
    id.initialize({
      client_id: clientId,
      callback: ({ credential }) => received?.(credential),
      ux_mode: 'popup',
      auto_select: false,
      cancel_on_tap_outside: true,
      itp_support: true,
      use_fedcm_for_button: true,
      context: 'signin',
    });
  }
  received = signedIn;
  into.replaceChildren();
  id.renderButton(into, {
    type: 'standard',
    theme: 'filled_black',
    size: 'large',
    text: 'continue_with',
    shape: 'pill',
    logo_alignment: 'left',
    width: Math.min(300, into.clientWidth || 300),
  });
}
