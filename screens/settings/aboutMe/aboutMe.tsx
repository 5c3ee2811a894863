/*
 * Lays out the cards in which listeners describe themselves, and holds the first card itself. The
 * profile and its update function are read from the store once and passed to each card. Text
 * fields get their props from useProfileField, while tag lists are merged with what is stored at
 * the moment of saving.
 */
import { FormGrid, FormSection, runAction, TagInput, TextArea, TextField } from '@/components';
import { profileStore } from '@/stores';
import { HostNotesCard } from './hostNotesCard';
import { LifeEventsCard } from './lifeEventsCard';
import { PlaceCard } from './placeCard';
import { type ProfileCardProps, useProfileField } from './profileField';
import { RemindersCard } from './remindersCard';
import './aboutMe.css';

/** What the listener tells the hosts about themselves. */
export function AboutMe() {
  const { profile, update } = profileStore();
  return (
    <div className="qn-about-me">
      <YouCard profile={profile} update={update} />
      <PlaceCard profile={profile} update={update} />
      <LifeEventsCard profile={profile} update={update} />
      <HostNotesCard profile={profile} update={update} />
      <RemindersCard profile={profile} update={update} />
    </div>
  );
}

/**
 * Limits both the tag inputs and the merged list that is saved.
 */
const maxTags = 12;

function YouCard({ profile, update }: ProfileCardProps) {
  const name = useProfileField('name', profile, update);
  const callMe = useProfileField('callMe', profile, update);
  const about = useProfileField('about', profile, update);
  // Another word, or another tab's, may have been saved since these were drawn.
  const changeTags = (key: 'interests' | 'avoidTopics') => (tags: string[]) =>
    runAction(() =>
      update(({ [key]: stored }) => {
        // What this card was drawn with, as against stored, which update hands over when it runs.
        const shown = profile[key];
        // A stored tag stays if it is still in the list or was not shown here. Shown jazz and
        // tech, stored jazz, tech and travel, now jazz and movies: jazz and travel stay, tech
        // goes, and movies is added below.
        const kept = stored.filter((tag) => tags.includes(tag) || !shown.includes(tag));
        // A tag shown here but gone from the store was removed elsewhere, so it is not put back.
        // One already stored is not added twice.
        const added = tags.filter((tag) => !shown.includes(tag) && !stored.includes(tag));
        // New tags stand last, so when the merged list passes 12, they are the first to be cut.
        return { [key]: [...kept, ...added].slice(0, maxTags) };
      }),
    );
  return (
    <FormSection
      title="You"
      description="Your hosts use this to talk to you, not about you. It stays on this device unless you sync."
    >
      <FormGrid>
        <TextField label="Name" autoComplete="name" placeholder="Robin Hale" {...name} />
        <TextField label="What should they call you?" placeholder="Robin" {...callMe} />
      </FormGrid>
      <TextArea
        label="A little about you"
        rows={2}
        autoResize
        placeholder="Night-shift nurse, two cats, training for a half marathon"
        {...about}
      />
      <TagInput
        label="Things you love"
        placeholder="running, jazz, cooking"
        suggestions={['music trivia', 'sports', 'movies', 'cooking', 'travel', 'tech']}
        max={maxTags}
        values={profile.interests}
        onChange={changeTags('interests')}
      />
      <TagInput
        label="Never bring up"
        placeholder="politics"
        suggestions={['politics', 'religion', 'diets', 'sad news']}
        max={maxTags}
        values={profile.avoidTopics}
        onChange={changeTags('avoidTopics')}
      />
    </FormSection>
  );
}
