/**
 * Who has an account, and what is left of their AI credits. Everything lies in memory, and each account in one record on
 * the disk. Its name there is a hash of the number by which Google knows the person.
 */
import { createHash, randomBytes } from 'node:crypto';
import * as v from 'valibot';
import { report } from './log';
import { type Records, recordsIn } from './records';
import { refusedName } from './words';

const amount = v.pipe(v.number(), v.minValue(0));
const Account = v.object({
  /** Empty until one is picked. */
  username: v.string(),
  /** As Google tells it. */
  name: v.string(),
  /** The month and the day in which so many hundredths of a credit were spent. */
  month: v.string(),
  spent: amount,
  day: v.string(),
  today: amount,
  /** Hashes of what the cookies hold, so that nobody who reads the disk can sign in. */
  signIns: v.array(v.object({ hash: v.string(), until: v.number() })),
  /** What was spent is kept until the month ends, or each new account would bring more. */
  isDeleted: v.boolean(),
});
type Kept = v.InferOutput<typeof Account>;

export interface Account extends Kept {
  readonly id: string;
  /** Hundredths for work that isn't done yet. */
  held: number;
}

export const MONTHLY = 50;
const CREDIT = 100;
/** For AI that all share each day, and the share of each, in hundredths of credits. */
const DAY_FOR_ALL = 1000 * CREDIT;
const DAY_FOR_ONE = 25 * CREDIT;
/** The rest is left to those who have an account. */
const DAY_FOR_GUESTS = DAY_FOR_ALL / 2;

const SIGNED_IN_MS = 30 * 24 * 3_600_000;
/** The oldest ends when there are more. */
const MOST_SIGN_INS = 20;

const hashOf = (text: string) => createHash('sha256').update(text).digest('hex');
const dayOf = (time = new Date()) => time.toISOString().slice(0, 10);
const monthOf = (time = new Date()) => time.toISOString().slice(0, 7);

function nextDay(): string {
  const now = new Date();
  return new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth(), now.getUTCDate() + 1)).toISOString();
}

export function nextMonth(): string {
  const now = new Date();
  return new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + 1, 1)).toISOString();
}

export type NameRefusal = 'short' | 'long' | 'chars' | 'reserved' | 'words' | 'taken';

function brokenRule(name: string): NameRefusal | null {
  if (name.length < 3) return 'short';
  if (name.length > 20) return 'long';
  if (!/^[a-z\d][\w.]*[a-z\d]$/i.test(name) || name.includes('..')) return 'chars';
  return refusedName(name);
}

/** Work is paid before it begins. */
export interface Payment {
  /** It is done: answers how many credits are left. */
  spend(): Promise<number>;
  giveBack(): void;
}
export type Refusal = { status: 402 | 429; error: string; [detail: string]: unknown };

export class Accounts {
  private readonly all = new Map<string, Account>();
  private readonly named = new Map<string, Account>();
  private readonly signedIn = new Map<string, Account>();
  private month = monthOf();
  private heldToday = 0;
  /** What people without an account have used today, by their addresses, which are never written down. */
  private guests = { day: '', all: 0, each: new Map<string, number>() };
  private saving: Promise<void> = Promise.resolve();

  private constructor(private readonly records: Records<Kept>) {}

  static async in(folder: string): Promise<Accounts> {
    const accounts = new Accounts(recordsIn(folder, Account));
    for (const { id, record } of await accounts.records.list()) {
      const account = { ...record, id, held: 0 };
      accounts.all.set(id, account);
      if (account.username) accounts.named.set(account.username.toLowerCase(), account);
      for (const { hash } of account.signIns) accounts.signedIn.set(hash, account);
    }
    await accounts.forgetDeleted();
    return accounts;
  }

  /** By its id; `null` when it was deleted. */
  get(id: string): Account | null {
    const account = this.all.get(id);
    return account && !account.isDeleted ? account : null;
  }

  /** Answers what the cookie is to hold. */
  async signIn({ sub, name }: { sub: string; name: string }): Promise<{ account: Account; key: string }> {
    const id = hashOf(sub);
    const none = { username: '', month: this.month, spent: 0, day: '', today: 0, signIns: [], held: 0 };
    const account: Account = this.all.get(id) ?? { id, ...none, name, isDeleted: false };
    this.all.set(id, account);
    Object.assign(account, { name, isDeleted: false });
    return { account, key: await this.addSignIn(account) };
  }

  async addSignIn(account: Account): Promise<string> {
    const key = randomBytes(32).toString('base64url');
    const now = Date.now();
    const signIns = [
      ...account.signIns.filter(({ until }) => until > now),
      { hash: hashOf(key), until: now + SIGNED_IN_MS },
    ];
    this.replaceSignIns(account, signIns.slice(-MOST_SIGN_INS));
    await this.save(account);
    return key;
  }

  /** Whose key it is; `null` for one that has ended, or never was. */
  find(key: string): Account | null {
    const hash = hashOf(key);
    const account = this.signedIn.get(hash);
    const until = account?.signIns.find((one) => one.hash === hash)?.until ?? 0;
    return account && until > Date.now() ? account : null;
  }

  async signOut(key: string): Promise<void> {
    const account = this.find(key);
    if (!account) return;
    const hash = hashOf(key);
    this.replaceSignIns(
      account,
      account.signIns.filter((one) => one.hash !== hash),
    );
    await this.save(account);
  }

  async delete(account: Account): Promise<void> {
    this.replaceSignIns(account, []);
    this.named.delete(account.username.toLowerCase());
    Object.assign(account, { username: '', name: '', isDeleted: true });
    await this.save(account);
    await this.forgetDeleted();
  }

  /** Why somebody can't have a name; `null` when it is theirs for the asking. */
  refuse(name: string, account: Account): NameRefusal | null {
    const broken = brokenRule(name);
    if (broken) return broken;
    const owner = this.named.get(name.toLowerCase());
    return owner && owner !== account ? 'taken' : null;
  }

  async rename(account: Account, name: string): Promise<NameRefusal | null> {
    const refused = this.refuse(name, account);
    if (refused) return refused;
    this.named.delete(account.username.toLowerCase());
    account.username = name;
    this.named.set(name.toLowerCase(), account);
    await this.save(account);
    return null;
  }

  /** A free name like somebody's own. */
  suggest(account: Account): string {
    const plain = account.name
      .normalize('NFD')
      .replace(/[^a-z\d]/gi, '')
      .toLowerCase()
      .slice(0, 14);
    const start = brokenRule(plain) ? 'maker' : plain;
    let name = start;
    while (this.refuse(name, account)) name = start + (randomBytes(2).readUInt16BE() % 9000) + 1000;
    return name;
  }

  /** Whole credits that somebody can still spend this month. */
  left(account: Account): number {
    return Math.max(0, Math.floor(this.leftNow(account) / CREDIT));
  }

  /** Why somebody can't have a piece of work done; `null` when they can. */
  refusePay(account: Account, credits: number): Refusal | null {
    const cost = Math.ceil(credits * CREDIT);
    if (this.leftNow(account) < cost) {
      const need = Math.ceil(credits);
      const about = { credits: this.left(account), need, monthly: MONTHLY, resetAt: nextMonth() };
      return { status: 402, error: 'credits', ...about };
    }
    const { left, mine, resetAt } = this.budget(account);
    if (mine < cost || left < cost) {
      return { status: 429, error: 'budget', scope: mine < cost ? 'you' : 'all', resetAt };
    }
    return null;
  }

  /** Sets credits aside for a piece of work. */
  pay(account: Account, credits: number): Payment | Refusal {
    const refused = this.refusePay(account, credits);
    if (refused) return refused;
    const cost = Math.ceil(credits * CREDIT);
    account.held += cost;
    this.heldToday += cost;
    const settle = () => {
      account.held -= cost;
      this.heldToday -= cost;
    };
    return {
      spend: async () => {
        settle();
        const [month, day] = [monthOf(), dayOf()];
        account.spent = cost + (account.month === month ? account.spent : 0);
        account.today = cost + (account.day === day ? account.today : 0);
        Object.assign(account, { month, day });
        // What was paid for is handed over, also when the disk is full.
        await this.save(account).catch(report);
        return this.left(account);
      },
      giveBack: settle,
    };
  }

  /**
   * Takes credits from the day's AI for somebody who is known by an address alone. Answers how to give them back; `null`
   * when there are none left for them.
   */
  payAsGuest(address: string, credits: number): (() => void) | null {
    const cost = Math.ceil(credits * CREDIT);
    // First, since it begins a new day for them.
    const { left } = this.budget(null);
    const { guests } = this;
    const mine = guests.each.get(address) ?? 0;
    if (left < cost || guests.all + cost > DAY_FOR_GUESTS || mine + cost > DAY_FOR_ONE) return null;
    const add = (more: number) => {
      guests.all += more;
      guests.each.set(address, (guests.each.get(address) ?? 0) + more);
    };
    add(cost);
    return () => add(-cost);
  }

  /** What is left of the day's AI, for all and for one. */
  budget(account: Account | null): { left: number; mine: number; resetAt: string } {
    const day = dayOf();
    const usedBy = (one: Account) => (one.day === day ? one.today : 0);
    if (this.guests.day !== day) this.guests = { day, all: 0, each: new Map() };
    let used = this.heldToday + this.guests.all;
    for (const one of this.all.values()) used += usedBy(one);
    const mine = account ? DAY_FOR_ONE - usedBy(account) - account.held : DAY_FOR_ONE;
    return { left: Math.max(0, DAY_FOR_ALL - used), mine: Math.max(0, mine), resetAt: nextDay() };
  }

  private leftNow({ month, spent, held }: Account): number {
    if (this.month !== monthOf()) this.forgetDeleted().catch(report);
    return MONTHLY * CREDIT - (month === monthOf() ? spent : 0) - held;
  }

  private replaceSignIns(account: Account, signIns: Account['signIns']): void {
    for (const { hash } of account.signIns) this.signedIn.delete(hash);
    account.signIns = signIns;
    for (const { hash } of signIns) this.signedIn.set(hash, account);
  }

  private async forgetDeleted(): Promise<void> {
    this.month = monthOf();
    for (const [id, { isDeleted, month, spent, held }] of this.all) {
      // Work that was begun before is still to be paid.
      if (!isDeleted || held > 0 || (month === this.month && spent > 0)) continue;
      this.all.delete(id);
      await this.write(() => this.records.remove(id));
    }
  }

  private save({ id, held: _, ...record }: Account): Promise<void> {
    return this.write(async () => void (await this.records.put(id, record)));
  }

  /** One after the other, so that the newest state stays. */
  private write(change: () => Promise<void>): Promise<void> {
    const work = this.saving.then(change);
    this.saving = work.catch(() => {});
    return work;
  }
}
