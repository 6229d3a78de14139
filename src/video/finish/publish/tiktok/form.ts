/** What TikTok asks of a post, and when it can be sent. Nothing is chosen for the user. */
import * as v from 'valibot';
import { VX } from '../../../core';

export const TT_PRIVACY = {
  PUBLIC_TO_EVERYONE: 'Everyone',
  MUTUAL_FOLLOW_FRIENDS: 'Friends',
  FOLLOWER_OF_CREATOR: 'Followers',
  SELF_ONLY: 'Only me',
} as const;
export type PrivacyLevel = keyof typeof TT_PRIVACY;

const isKnown = (level: string): level is PrivacyLevel => Object.hasOwn(TT_PRIVACY, level);

export const TT_ERRORS: Readonly<Record<string, string>> = {
  spam_risk_too_many_posts: 'You have posted a lot today. TikTok asks you to wait before posting again.',
  spam_risk_user_banned_from_posting: 'TikTok is not letting this account post right now.',
  reached_active_user_cap: 'Too many people are posting to TikTok through Velmoran today. Try again tomorrow.',
  unaudited_client_can_only_post_to_private_accounts:
    'While Velmoran waits for TikTok approval, posts only work from a private TikTok account.',
  privacy_level_option_mismatch: 'Pick who can see the video again.',
  access_token_invalid: 'Your TikTok sign-in ran out. Try again.',
  scope_not_authorized: 'Velmoran needs permission to post. Sign in again and allow posting.',
};

const text = v.fallback(v.string(), '');
const flag = v.fallback(v.boolean(), false);

export const Creator = v.object({
  creator_avatar_url: v.optional(text, ''),
  creator_nickname: v.optional(text, ''),
  creator_username: v.optional(text, ''),
  privacy_level_options: v.pipe(
    v.optional(v.fallback(v.array(v.string()), ['SELF_ONLY']), ['SELF_ONLY']),
    v.transform((levels) => levels.filter(isKnown)),
  ),
  comment_disabled: v.optional(flag, false),
  duet_disabled: v.optional(flag, false),
  stitch_disabled: v.optional(flag, false),
  max_video_post_duration_sec: v.optional(v.fallback(v.number(), 0), 0),
});
export type Creator = v.InferOutput<typeof Creator>;

export interface TikTokPost {
  draft: boolean;
  caption: string;
  privacy: PrivacyLevel | '';
  comment: boolean;
  duet: boolean;
  stitch: boolean;
  /** It promotes something: the user's own brand, or another one that pays for it. */
  promotes: boolean;
  own: boolean;
  paid: boolean;
}

export const emptyPost = (caption: string): TikTokPost => ({
  draft: false,
  caption,
  privacy: '',
  comment: false,
  duet: false,
  stitch: false,
  promotes: false,
  own: false,
  paid: false,
});

/** Branded content can't be private. */
export const isPaid = ({ paid, promotes }: TikTokPost) => promotes && paid;

/** What is missing before it can be sent; empty when nothing is. */
export function whatIsMissing(post: TikTokPost, tooLong: boolean): string {
  if (tooLong) return 'This video is too long for TikTok.';
  if (post.draft) return '';
  if (post.promotes && !post.own && !post.paid) return 'Pick what you are promoting.';
  return post.privacy ? '' : 'Choose who can see this video.';
}

const LONGEST_CAPTION = 2200;

export function postInfo(post: TikTokPost): object {
  return {
    title: post.caption.slice(0, LONGEST_CAPTION),
    privacy_level: post.privacy,
    disable_comment: !post.comment,
    disable_duet: !post.duet,
    disable_stitch: !post.stitch,
    brand_content_toggle: isPaid(post),
    brand_organic_toggle: post.promotes && post.own,
    video_cover_timestamp_ms: Math.round(VX.time * 1000),
  };
}
