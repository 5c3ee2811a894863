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
export const outroTitleLines = [
  'That was {song}.',
  'You just heard {song}.',
  'And that’s {song}.',
  'The name of that one is {song}.',
];

export const introLines = [
  'Up next, it’s {artist} with {song}.',
  'Here’s {artist}, with {song}.',
  'Enough talking. This is {song}, by {artist}.',
  'Coming up, {song} from {artist}.',
  'The next one’s by {artist}. It’s called {song}.',
  'Let’s get back to it, with {song} by {artist}.',
  'I’ll get out of the way now. Here’s {song}, by {artist}.',
];
export const introHighLines = [
  'Turn it up, it’s {artist} with {song}!',
  'Push the chairs back, here comes {song} by {artist}!',
];
export const introLowLines = [
  'Settle in for this one. {song}, by {artist}.',
  'No rush at all. Here’s {artist}, with {song}.',
];
export const introTitleLines = [
  'Up next, {song}.',
  'Here comes {song}.',
  'The next one’s called {song}.',
  'Let’s hear {song}.',
];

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
  '{Temp} degrees in {place} right now, {cond}.',
  'Weather for {place}: {cond}, {temp} degrees.',
];
export const weatherLines = [
  'Outside it’s {temp} degrees and {cond}.',
  '{Temp} degrees out there, {cond}.',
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
  'In your inbox there’s {email}.',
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
  'I had a look at your Notion page {page}. {What}.',
  'Straight from {page}, your Notion page, {what}.',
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
  'Just us and the records, on {freq}.',
  'You’ve found us on {freq}, and we’re staying.',
];
export const openingLines = [
  '{greeting}, and welcome to {station}. I’m {host}.',
  '{greeting}. You’re with {station}, and with me, {host}.',
  '{greeting}! {host} here, and this is {station}.',
];
export const cohostJoinLines = [
  'Joined as always by {cohost}.',
  'And across the desk, {cohost}.',
  'Here with me and on time, {cohost}.',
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
/** When there is only a song to announce: a co-host's words, and the answer of who announces it. */
export const exchanges = [
  'Nothing to report over here, {name}.\nThen let’s play something.',
  'You’re humming again, {name}.\nIt’s that kind of station.',
  'Quick, {name}, say something clever.\nMusic beats talking. There.',
  'I had a whole speech ready, {name}.\nHold on to it. This is better.',
  'I tidied the record shelf, {name}.\nSo that’s why I can’t find anything.',
  'You’ve got that look, {name}.\nThe next song does that to me.',
  'We could talk now, {name}.\nWe could. Or there’s this.',
  'Word is we have a listener, {name}.\nThe best one.',
  'That’s your cue, {name}.\nI was enjoying the quiet.',
  'They told me to keep this short, {name}.\nYou’re doing great.',
  'One of us should say something, {name}.\nYou just did.',
  'I think this thing is on, {name}.\nIt’s been on the whole time.',
  'I moved your chair a little, {name}.\nI noticed.',
  'You get to pick the next one, {name}.\nAlready did.',
  'My coffee’s gone cold, {name}.\nThat’s what you get for listening.',
  'You’re tapping the desk, {name}.\nI’m counting us in.',
  'How long have we got, {name}?\nAbout one song.',
  'I had a joke about a broken record, {name}.\nYou told it twice.',
  'The studio door’s open, {name}.\nThen the whole hallway gets this one.',
  'Are we allowed to dance in here, {name}?\nNobody’s ever stopped us.',
];
/** On a song. */
export const outroRemarks = [
  'I had the volume up for that one, {name}.',
  'You were singing along, {name}. I saw you.',
  'Whoever picked these songs has taste.',
  'I’d hear that one again.',
  'No notes, {name}.',
  'It ends too soon, if you ask me.',
  'I missed what you said, {name}. I was still listening.',
  'That’s one for the long drive, {name}.',
  'My foot’s still going.',
  'Put that one on the good shelf, {name}.',
];
export const factRemarks = [
  'I’m saving that one for dinner, {name}.',
  'That’s one for the quiz, {name}.',
  'I knew half of that. The short half.',
  'You can’t just say that and play a song, {name}.',
  'I’ll tell everyone, and get it slightly wrong.',
  'I’ll be thinking about that for a while.',
  'I’ve been telling that one wrong for years, {name}.',
  'I’m writing that on my hand.',
  'Somebody out there just won a bet, {name}.',
];
export const weatherRemarks = [
  'I’ll admire it from in here, {name}.',
  'Good thing the studio has a roof.',
  'We have no windows, {name}, so I’ll take your word for it.',
  'Good weather for sitting near a radio.',
];
/** On a birthday or an anniversary, which may be one of someone who is missed. */
export const lifeRemarks = [
  'I’m glad we said it, {name}.',
  'That one deserves a good song.',
  'We’ll be thinking of you.',
];
/** On the listener's day and the news, which may be no laughing matter. */
export const plainRemarks = [
  'Thanks, {name}.',
  'Good to know, {name}.',
  'Right. Now we know.',
  'Thank you for keeping track, {name}.',
  'Noted, {name}.',
];
/** Answers a compliment or a tease. */
export const thankLines = [
  'I’ll take that, {name}.',
  'You say that to everyone, {name}.',
  'That’s going on the fridge.',
  'Thanks, {name}. I’m here all week.',
  'Careful, {name}, I could get used to this.',
  'And this is why we keep {name} around.',
];
/** A host alone has nobody to answer. */
export const asides = [
  'Sit wherever you like. It’s your station.',
  'If you’re humming along, I can’t hear you, but I approve.',
  'I had something clever for this spot. It’ll come back to me.',
  'We don’t do traffic here. You’re welcome.',
  'Whatever you’re up to, it goes better with music.',
  'I keep the talking short, so the songs don’t have to be.',
  'You’re good company, by the way.',
  'Have a glass of water. Radio’s orders.',
  'All I know about timing, I learned from drummers.',
  'Roll your shoulders. I’ll wait. Much better.',
  'I don’t say it enough: thanks for listening.',
  'You could be anywhere, and you’re here. I like that.',
  'I’ve got the good headphones on.',
  'We have more songs than time. It’s a good problem.',
  'If this break were longer, I’d tell you about my shoes.',
  'My chair squeaks. If you hear a high note, that’s me.',
  'I was told to sound natural here. So, how’s it going?',
  'There’s a plant in this studio. It likes the slow ones.',
  'If you know the words, go ahead. I never do.',
  'No contests, no prizes. Just the next song.',
  'A little louder is fine. I’ll say it was me.',
  'I’d dance, but the headphones only reach so far.',
  'This is the part where I say something wise. Moving on.',
  'I’ve been looking forward to the next one since the last one.',
  'My mug says “quiet, please.” Nobody reads it.',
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
  'You said: {said}. Thanks for telling us.',
  'Got it: {said}. I’m glad you called.',
  '“{said}.” I’ll be thinking about that one today.',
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

export const requestOpeners = ['Great request.', 'One from the request line.', 'You asked for it.'];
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
