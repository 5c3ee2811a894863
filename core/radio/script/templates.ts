// What hosts say when no brain writes for them. Listeners hear these lines every day: each must
// sound right out loud, in any order, after any song. A name in curly brackets is filled in;
// with a capital first letter its value gets one too.

export const outroLines = [
  'That was {song} by {artist}.',
  '{artist} there, with {song}.',
  'You just heard {song}, from {artist}.',
  '{song}, by {artist}. I’d have let that one run longer.',
  'Nicely done, {artist}. The song was {song}.',
  'Still got {song} in my head. Thank you, {artist}.',
  'And that’s {song}, by {artist}.',
];
export const outroHighLines = [
  'That was {song} by {artist}, and wow, what a way to do it!',
  '{artist} with {song}, and nobody in this room sat still for it!',
];
export const outroLowLines = [
  'That was {song}, by {artist}. Lovely.',
  '{song}. I could stay in that one a while. That was {artist}.',
];
/** For songs that came without an artist. */
export const outroTitleLines = ['That was {song}.', 'You just heard {song}.'];

export const introLines = [
  'Up next, it’s {artist} with {song}.',
  'Here’s {artist}, with {song}.',
  'Enough from us. This is {song}, by {artist}.',
  'Coming up, {song} from {artist}.',
  'The next one’s by {artist}. It’s called {song}.',
  'Let’s get back to it, with {song} by {artist}.',
  'I’ll get out of the way now. {artist}, {song}.',
];
export const introHighLines = [
  'Turn it up, it’s {artist} with {song}!',
  'Push the chairs back, here comes {song} by {artist}!',
];
export const introLowLines = [
  'Settle in for this one. {song}, by {artist}.',
  'No rush at all. Here’s {artist}, with {song}.',
];
export const introTitleLines = ['Up next, {song}.', 'Here comes {song}.'];

// No commas here: what stands behind one is said alone when the time itself can't be.
export const timeCheckLines = [
  'It’s {time} on this {weekday} {part}.',
  'I make it {time} this {weekday} {part}.',
  'That clock on the wall says {time} this {weekday} {part}.',
  '{time} is what we’ve got on this {weekday} {part}.',
];

export const weatherPlaceLines = [
  'Out in {place} it’s {temp} degrees and {cond}.',
  'A look out the window in {place}: {temp} degrees, {cond}.',
  '{temp} degrees in {place} right now, {cond}.',
  'Weather for {place}: {cond}, {temp} degrees.',
];
export const weatherLines = [
  'Outside it’s {temp} degrees and {cond}.',
  '{temp} degrees out there, {cond}.',
];
export const highLowLines = [
  'Today tops out at {high} with a low of {low}.',
  'Expect anything from {low} to {high} today.',
];
export const rainLines = [
  'There’s a {rain} percent chance of rain, so maybe grab a jacket.',
  'Rain is at {rain} percent, so the umbrella gets a vote.',
];

export const calendarLines = [
  'On your calendar: {event}.',
  'You’ve got {event}.',
  'Just so it doesn’t sneak up on you: {event}.',
  'A look at your calendar says {event}.',
];
export const emailLines = [
  'Quick heads-up, you have {email}.',
  'There’s {email} waiting in your inbox.',
  'When you get a minute, you have {email}.',
];
export const newsLines = [
  'In the news from {source}: {headline}.',
  'Here’s one from {source}: {headline}.',
  '{source} is leading with this: {headline}.',
];

export const lifeEventTodayLines = [
  'Big day today: {event}!',
  'Circle the date: {event}, today!',
  'Today’s the day: {event}!',
];
export const lifeEventSoonLines = [
  'Mark it down, {event} is {when}.',
  'You have time to plan for this one: {event}, {when}.',
  'Don’t let it surprise you, {event} is {when}.',
];
export const lifeEventPastLines = [
  '{event} was yesterday. If you forgot, today still counts.',
  'Yesterday was {event}. I hope it was a good one.',
];
export const yearsLines = ['{years} years. That’s something.', 'That makes it {years} years.'];

export const noteLines = [
  'And a note you left for us: {note}.',
  'This was waiting on our desk: {note}.',
  'From your notes: {note}.',
];
export const notionNoteLines = [
  'From your Notion page {page}, {what}.',
  'Your Notion page {page} has this: {what}.',
  'I had a look at {page}, your Notion page: {what}.',
];
export const reminderLines = [
  'Quick reminder for you: {text}, {when}.',
  'You asked for a nudge, so here it is: {text}, {when}.',
  'Before it slips by: {text}, {when}.',
];

export const funFactOpeners = [
  'Fun fact for you.',
  'Here’s one to keep in your pocket.',
  'Something I learned this week.',
  'You can have this one for free.',
];

export const stationIdents = [
  'You’re tuned to {station}.',
  'Just you, me and the records, on {freq}.',
  'You’ve found us on {freq}, and we’re staying.',
];
export const openingLines = [
  '{greeting}, and welcome to {station}. I’m {host}.',
  '{greeting}. You’re with {station}, and with me, {host}.',
  '{greeting}! {host} here, and this is {station}.',
];
export const cohostJoinLines = [
  'Joined as always by {cohost}.',
  'And on the other mic, {cohost}.',
  '{cohost} is here too, and on time.',
];

export const agreeLines = [
  'Ha, I love that, {name}.',
  'What {name} said.',
  'Good to know, {name}.',
  'I’m with {name} on that.',
  '{name} knows things.',
  'Noted, {name}. Twice.',
];
export const cheekyLines = [
  'Bold take, {name}. I’ll allow it.',
  '{name} practiced that one in the elevator.',
  'Careful, {name}, now they’ll expect that every time.',
];
export const mellowLines = [
  'Mm, that’s a nice one.',
  'Yeah. Nicely put, {name}.',
  'Easy does it, {name}. I like it.',
];
/** What a co-host says to the welcome. */
export const greetLines = [
  'Good to be here, {name}.',
  'Happy to be on, {name}.',
  'Hello from this side of the desk.',
];
/** For a remark that has nothing to answer yet, since it opens the break. */
export const handOverLines = [
  'Over to you, {name}.',
  'This one’s yours, {name}.',
  '{name} has the mic.',
];
/** Answers any remark. */
export const thankLines = [
  'I’ll take that, {name}.',
  'Thank you, {name}.',
  'Always a pleasure, {name}.',
];

export const callerLines = [
  'We’ve got {listener} on the line!',
  '{listener}, you’re on the air.',
  'Hey {listener}, good to hear from you.',
];
export const anonCallerLines = [
  'We’ve got a caller on the line!',
  'Hello there, you’re on the air.',
  'The phone’s ringing, and we do like company.',
];
export const echoLines = [
  'You said: {said}. Love that.',
  'Got it: {said}. Thanks for telling us.',
  '“{said}.” I’m writing that one down.',
];
export const upbeatLines = [
  'Upbeat? I like your style. Let’s keep the energy up.',
  'More energy it is. Somebody move the coffee table.',
];
export const helloLines = [
  'Hello right back to you, and to everyone listening!',
  'Hi! You just made the studio a friendlier place.',
];
export const callCloseLines = [
  'Thanks for calling. Back to the music.',
  'Call again any time. The music’s all yours.',
];

export const requestOpeners = [
  'Great request.',
  'One from the request line.',
  'You asked, so I went looking.',
];
export const assistantRequestOpeners = [
  'Your assistant sent in a request.',
  'There’s a request here from your assistant.',
];
export const requestFoundLines = [
  '{song}{by} is up next.',
  'I found it: {song}{by}, coming up.',
  'We have that one. {song}{by}, coming your way.',
];
export const requestNextLines = [
  'It’s coming right up.',
  'You won’t have to wait for it.',
  'And as it happens, it’s the very next one.',
];
export const requestMissingLines = [
  'I looked for {query}, but it isn’t in your music yet. Add it to your library and we’ll spin it.',
  'No luck with {query}. It’s not in your music yet, but add it and it’s on.',
];
