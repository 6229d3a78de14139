import type { DesignTemplate, DesignTopic } from '../../core';
import { GEN_SIZES } from '../layouts';
import { TOPICS_LOCAL, TOPICS_NICHE, TOPICS_SERVICES } from '../topics';
import { nameOfTopic, topicTemplate } from './record';

const TOPIC_SET_LAYOUTS =
  'photoTop photoFull split centered circlePhoto list bigNumber border band left blobs'.split(' ');

/** A row's place: the first number times the counter, plus the second. */
type Steps = readonly [factor: number, first: number];

export interface TopicSetPlan {
  readonly topics: Readonly<Record<string, DesignTopic>>;
  /** Where the counter of its designs begins, by which they take their colours and fonts. */
  readonly from: number;
  readonly palette: Steps;
  readonly fonts: Steps;
  /** By the topic, and the places of the format, the topic and the one of its two designs. */
  readonly layout: (key: string, format: number, topic: number, turn: number) => string;
}

const at = ([factor, first]: Steps, counter: number) => factor * counter + first;

/** Two designs for each format and topic. */
export function topicSetTemplates({ topics, from, palette, fonts, layout }: TopicSetPlan): DesignTemplate[] {
  let counter = from;
  return GEN_SIZES.flatMap((format, f) =>
    Object.entries(topics).flatMap(([key, topic], u) =>
      [0, 1].map((turn) => {
        const name = key === 'review' ? topic.label : nameOfTopic(topic);
        const looks = [at(palette, counter), at(fonts, counter)] as const;
        counter++;
        const template = topicTemplate(name, format, layout(key, f, u, turn), topic, looks);
        template.photoQ = topic.q;
        return template;
      }),
    ),
  );
}

const layouts =
  (format: number, topic: number, turn: number): TopicSetPlan['layout'] =>
  (_, f, u, j) =>
    TOPIC_SET_LAYOUTS[(format * f + topic * u + turn * j) % TOPIC_SET_LAYOUTS.length]!;

const PLANS: readonly TopicSetPlan[] = [
  { topics: TOPICS_LOCAL, from: 4000, palette: [5, 2], fonts: [7, 5], layout: layouts(3, 1, 5) },
  { topics: TOPICS_NICHE, from: 6000, palette: [3, 1], fonts: [5, 3], layout: layouts(5, 1, 4) },
  { topics: TOPICS_SERVICES, from: 7000, palette: [7, 2], fonts: [3, 1], layout: layouts(3, 2, 5) },
];

/** Shops, feasts, services. */
export function addTopicSets(templates: DesignTemplate[]): void {
  templates.push(...PLANS.flatMap(topicSetTemplates));
}
