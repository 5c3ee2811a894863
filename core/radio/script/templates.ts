// What hosts say when no brain writes for them. Listeners hear these lines every day: each must
// sound right out loud, in any order, after any song. What comes in every break is plain and carries
// the song or the news; wit stands in the long lists, whose lines come back only after many hours.
// A name in curly brackets is filled in; with a capital first letter its value gets one too.

export const outroLines = [
  'That was {song}, by {artist}.',
  '{artist} there, with {song}.',
  'You just heard {song}, by {artist}.',
  'And that was {artist}, with {song}.',
  'We just heard {artist}, with {song}.',
  'The last one was {song}, by {artist}.',
  'The song was {song}, by {artist}.',
];
/**
 * Wit for a host whose energy lies between low and high. One line names the song alone, so the
 * artist can go unsaid here.
 */
export const rareOutros = [
  '{song}, by {artist}. I’d have let that one run longer.',
  'Still got {song} in my head. Thank you, {artist}.',
  'Nicely done, {artist}. The song was {song}.',
  'That was {song}, by {artist}. No notes.',
  'I forgot I was working there. That was {artist}, with {song}.',
  'Some songs end too soon. That was {song}, by {artist}.',
  'I was going to say something over the end of {song}. I’m glad I didn’t.',
  'One for the good shelf, that: {song}, by {artist}.',
  'I know better than to sing along with {artist}. I did it anyway. That was {song}.',
];
/**
 * For energy 4 and up. Each line carries an exclamation mark, which would sound wrong from a calm
 * host.
 */
export const rareHighOutros = [
  'That was {song} by {artist}, and wow, what a way to do it!',
  '{artist} with {song}, and nobody in this room sat still for it!',
  'I’d call that a win for {artist}! The song was {song}.',
  'That was {song}, by {artist}, and I want a replay!',
  'Ten out of ten from this desk! {song}, by {artist}.',
  'Somebody check the speakers, that was {artist} with {song}!',
  'The round goes to {artist}, with {song}!',
  'If there’s a trophy for {song}, I’ll carry it over to {artist} myself!',
];
/**
 * For energy 2 and down: short sentences and no exclamation marks. A new line should keep that
 * tone, as nothing else marks the host's mood here.
 */
export const rareLowOutros = [
  'That was {song}, by {artist}. Lovely.',
  '{song}. I could stay in that one a while. That was {artist}.',
  'I’ll let that one settle. It was {song}, by {artist}.',
  'There’s a whole story in {song}. Thank you, {artist}.',
  'I didn’t want to speak just yet. That was {artist}, with {song}.',
  'It’s very quiet in here after {song}. That was {artist}.',
  'Some songs leave the door open behind them. {song}, by {artist}.',
];
/** For songs that came without an artist. */
export const outroTitleLines = [
  'That was {song}.',
  'You just heard {song}.',
  'And that was {song}.',
  'We just heard {song}.',
];

/**
 * The plain way into a song. Each line names both song and artist, and must also sound right
 * behind the time, as in “It’s {time}. Here’s {song}, by {artist}.”
 */
export const introLines = [
  'Here’s {song}, by {artist}.',
  'This is {artist}, with {song}.',
  'Next, {song} by {artist}.',
  'And now {artist}, with {song}.',
  'Up next, {song} by {artist}.',
  'Here’s {artist}, with {song}.',
  'This is {song}, by {artist}.',
  'Coming up, {song} by {artist}.',
  'It’s {artist} now, with {song}.',
];
/**
 * These talk as if the break were over (“Enough talking”), which holds because the script lays the
 * intro down last and puts nothing but the time before it, in the same piece.
 */
export const rareIntros = [
  'Enough talking. This is {song}, by {artist}.',
  'I’ll get out of the way now. Here’s {song}, by {artist}.',
  'Less of me, more of {artist}. This is {song}.',
  'The next few minutes belong to {artist}. Here’s {song}.',
  'That’s my part done. The better part is {song}, by {artist}.',
  'I’ve been eyeing this one on the list. {song}, by {artist}.',
  'My finger’s been on the button for a while. {song}, by {artist}.',
  'You know what goes well with this? {song}, by {artist}.',
  'I had more to say, but {artist} got here first. This is {song}.',
  'No introduction needed. I’ll do it anyway: {song}, by {artist}.',
];
/**
 * Chosen by the energy of the host whose turn the script expects, who need not be the lead. A
 * lively co-host can bring these into a break led by a calm one.
 */
export const rareHighIntros = [
  'Turn it up, it’s {artist} with {song}!',
  'Ready or not, it’s {song} by {artist}!',
  'Somebody hold my headphones. {song}, by {artist}!',
  'Off the bench and onto the air, it’s {artist} with {song}!',
  'All in favor, turn it up! {song}, by {artist}!',
  'I’ve waited the whole break for this. {artist}, with {song}!',
  'Front row, everybody. {song}, by {artist}!',
  'Three, two, one, {artist}! The song is {song}!',
];
/**
 * The calm counterpart, for energy 2 and down. They ask nothing of the listener but to sit back.
 */
export const rareLowIntros = [
  'Settle in for this one. {song}, by {artist}.',
  'No rush at all. Here’s {artist}, with {song}.',
  'Take your time with this one. {song}, by {artist}.',
  'I’ll let {artist} take it from here. {song}.',
  'Lean back, if you can. This is {song}, by {artist}.',
  'Nothing to do but listen. {artist}, with {song}.',
  'One for the quiet corner of the day. {song}, by {artist}.',
];
/**
 * For songs that came without an artist. There is no witty list beside it: such a song leaves
 * nameSong before wit is considered.
 */
export const introTitleLines = [
  'Here’s {song}.',
  'Up next, {song}.',
  'This is {song}.',
  'And now, {song}.',
];

// No commas here: what stands behind one is said alone when the time itself can't be.
export const timeCheckLines = [
  'It’s {time}.',
  'It’s {time} on this {weekday} {part}.',
  'The time is {time}.',
  'It’s {time} this {weekday} {part}.',
  'Right now it’s {time}.',
  'I make it {time}.',
  'The clock on the wall says {time}.',
];

/**
 * These need a {place}. {Temp} opens a sentence and so takes a capital, where {temp} inside one
 * doesn't: “minus three” becomes “Minus three degrees”.
 */
export const weatherPlaceLines = [
  'Out in {place} it’s {temp} degrees and {cond}.',
  '{Temp} degrees in {place} right now, {cond}.',
  'Weather for {place}: {cond}, {temp} degrees.',
  'A look out the window in {place}: {temp} degrees, {cond}.',
];
/**
 * The same news without a place, so no line is left with a gap where the name would stand.
 */
export const weatherLines = [
  'Outside it’s {temp} degrees and {cond}.',
  '{Temp} degrees out there, {cond}.',
  'The weather: {cond}, {temp} degrees.',
];
/**
 * Both lines need {high} and {low} together; with one of them missing, neither makes sense.
 */
export const highLowLines = [
  'Today tops out at {high}, with a low of {low}.',
  'Expect anything from {low} to {high} today.',
];
/**
 * The value is the bare number, as the lines say “percent” themselves: 60 gives “The chance of
 * rain is 60 percent.”
 */
export const rainLines = [
  'There’s a {rain} percent chance of rain today.',
  'The chance of rain is {rain} percent.',
  'Rain is at {rain} percent, so the umbrella gets a vote.',
];

// Titles come as they stand in the calendar, without an article: "You have dentist" is no sentence.
export const calendarLines = [
  'On your calendar: {event}.',
  'From your calendar: {event}.',
  'Your calendar says {event}.',
  'A look at your calendar: {event}.',
  'Your calendar has this: {event}.',
];
/** Behind another event in the same break. */
export const nextEventLines = [
  'After that, {event}.',
  'Then there’s {event}.',
  'And later, {event}.',
  'Also on there: {event}.',
];
/**
 * {email} has to be a phrase that brings its own article, because it stands behind “You have” and
 * “There’s” as well as behind a colon.
 */
export const emailLines = [
  'You have {email}.',
  'In your inbox: {email}.',
  'There’s {email}.',
  'New in your inbox: {email}.',
  'A look at your inbox: {email}.',
  'One for later: {email}.',
];
/**
 * For the first headline of a break. The headline comes last and the line closes it with a full
 * stop, which is why the teller strips the one it came with.
 */
export const newsLines = [
  'In the news from {source}: {headline}.',
  'From {source}: {headline}.',
  'A headline from {source}: {headline}.',
  '{source} has this: {headline}.',
  'One from {source}: {headline}.',
];

/** Behind another headline in the same break. */
export const moreNewsLines = [
  'And from {source}: {headline}.',
  'One more headline, from {source}: {headline}.',
  '{source} also has this: {headline}.',
  'Elsewhere in the news: {headline}.',
];

// The day may be one of someone who is missed, so nobody cheers.
export const lifeEventTodayLines = [
  'A date to remember today: {event}.',
  'Today’s the day: {event}.',
  'On today’s page: {event}.',
  'One thing about today: {event}.',
];
/**
 * For days still ahead. {when} stands behind a comma, so it has to read as a loose ending, such as
 * “tomorrow”.
 */
export const lifeEventSoonLines = [
  'Mark it down: {event}, {when}.',
  'A date to remember: {event}, {when}.',
  'Don’t let it surprise you: {event}, {when}.',
  'Not far off: {event}, {when}.',
];
/**
 * Both say yesterday outright and take no {when}, so they fit an event one day past. Reaching
 * further back would call for other words.
 */
export const lifeEventPastLines = [
  'One from yesterday: {event}. If it slipped by, today still counts.',
  'On yesterday’s page: {event}. I hope it was a good day.',
];
/**
 * For any yearly date but a birthday. The plural is fixed, so one year is told elsewhere: 12 gives
 * “That makes it 12 years.”
 */
export const yearsLines = ['That’s {years} years.', 'That makes it {years} years.'];
/**
 * For titles with “birthday” in them, in capitals or not. The number stands alone as an age: 40
 * gives “That’s number 40.”
 */
export const birthdayLines = ['That makes {years}.', 'That’s number {years}.'];

/**
 * The colon lets a note of any wording follow, a whole sentence or a single word. Inbox items that
 * aren't segments use these lines too.
 */
export const noteLines = [
  'You left us a note: {note}.',
  'From your notes: {note}.',
  'A note of yours: {note}.',
  'This was waiting on our desk: {note}.',
];
/**
 * For a note that is really a chat message, so the lines say “wrote” and “message” where the list
 * above says “note”.
 */
export const chatLines = [
  'You wrote to us: {said}.',
  'This came in from you in the chat: {said}.',
  'We got your message: {said}.',
];
/**
 * {what} has to work both in the middle of a sentence and, with a capital as {What}, as a sentence
 * of its own.
 */
export const notionNoteLines = [
  'From your Notion page {page}, {what}.',
  'I had a look at your Notion page {page}. {What}.',
  'Your Notion page {page} has this: {what}.',
];
/**
 * For reminders that are due now or later. The text begins in lower case, since it follows a
 * colon, and {when} closes the line.
 */
export const reminderLines = [
  'Your reminder: {text}, {when}.',
  'Quick reminder for you: {text}, {when}.',
  'You asked for a nudge: {text}, {when}.',
  'Before it slips by: {text}, {when}.',
];
/**
 * For a late reminder that names a thing and no task: “plumber” gives “There was a reminder
 * {when}: plumber.” Here {when} comes before the text, as it tells when the reminder was due.
 */
export const lateReminderLines = [
  'There was a reminder {when}: {text}.',
  'One reminder is still open from {when}: {text}.',
];
/** For a text that says what to do. */
export const lateTaskLines = [
  'You wanted to {text} {when}.',
  'In case it slipped by, you wanted to {text} {when}.',
];

/**
 * Each is a full sentence with its own stop, because the fact follows after a space as a sentence
 * of its own. None may hint at what the fact is about.
 */
export const funFactOpeners = [
  'Fun fact.',
  'A little music history.',
  'One to keep in your pocket.',
  'Something for the quiz.',
  'You can have this one for free.',
  'A small fact between songs.',
  'From the back of the record sleeve.',
  'One for your next dinner.',
];

/**
 * The script falls back on one of these when a break has nothing else to say, so they mustn't
 * point to a song or to news.
 */
export const stationIdents = [
  'You’re tuned to {station}.',
  'You’re listening to {station}.',
  'This is {station}.',
  'Just us and the records, on {freq}.',
  'You’ve found us on {freq}, and we’re staying.',
];
/**
 * {greeting} opens each line but is written small, so its value must bring its own capital. Each
 * line also ends its sentence, as the co-hosts' line may be added right behind it.
 */
export const openingLines = [
  '{greeting}, and welcome to {station}. I’m {host}.',
  '{greeting}. You’re with {station}, and with me, {host}.',
  '{greeting}! {host} here, and this is {station}.',
];
/**
 * {cohost} may be one name or several joined by “and”, so the lines avoid verbs that would have to
 * agree with it. With no co-host, none is picked.
 */
export const cohostJoinLines = [
  'Joined as always by {cohost}.',
  'And across the desk, {cohost}.',
  'Here with me and on time, {cohost}.',
];

/**
 * Every line here names the other host, so none works without a {name}. They agree with whatever
 * was said and don't touch on its subject.
 */
export const agreeLines = [
  'Ha, I love that, {name}.',
  'What {name} said.',
  'You’re full of these, {name}.',
  '{name} knows things.',
  'Put that on a mug, {name}.',
  'You’ve been saving that one, {name}.',
];
/**
 * Teasing, but aimed at the way something was said and never at the news itself, which may be
 * serious.
 */
export const cheekyLines = [
  'Bold take, {name}. I’ll allow it.',
  '{name} practiced that one in the elevator.',
  'Careful, {name}, now they’ll expect that every time.',
  'The judges are conferring, {name}.',
  'Somebody gave {name} coffee.',
  'I’d have said it louder, {name}.',
];
/**
 * Quiet agreement. Two of these do without {name}, so the name isn't dropped into each reply.
 */
export const mellowLines = [
  'Mm, that’s a nice one.',
  'Yeah. Nicely put, {name}.',
  'I could listen to you say that again, {name}.',
  'I’ll sit with that one for a moment.',
];
/** What a co-host says to the welcome. */
export const greetLines = [
  'Good to be here, {name}.',
  'Happy to be on, {name}.',
  'Hello from this side of the desk.',
  'I saved you the good chair, {name}.',
  'Right on time, the two of us.',
  'I brought the good headphones, {name}.',
  'Hello, {name}. Hello, you.',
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
  'It ends too soon, if you ask me.',
  'I missed what you said, {name}. I was still listening.',
  'That’s one for the long drive, {name}.',
  'My foot’s still going.',
  'Put that one on the good shelf, {name}.',
  'I know a neighbor who’d knock on the wall for more.',
  'That one always finds me, {name}.',
  'I’d like it noted that I stayed quiet the whole time.',
];
/**
 * Said after a fun fact. They must fit any fact, so none mentions music, a year or a person.
 */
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
  'Where do you keep all of these, {name}?',
  'My whole family will hear about that tonight.',
];
/**
 * These fit sun and snow alike, because none says what the weather is.
 */
export const weatherRemarks = [
  'I’ll admire it from in here, {name}.',
  'We have no windows, {name}, so I’ll take your word for it.',
  'Good weather for sitting near a radio.',
  'I dressed for a different day, {name}.',
  'Every weather is radio weather.',
];
/**
 * These take rain for granted, with the roof, the umbrella and the wet shoes, so they suit nothing
 * but a wet forecast.
 */
export const wetWeatherRemarks = [
  'Good thing the studio has a roof.',
  'Somebody left an umbrella here last week, {name}. I’m keeping it.',
  'My shoes have already heard that forecast, {name}.',
  'That’s the sort of day I stay near the kettle.',
];
/** Answers a compliment or a tease. */
export const thankLines = [
  'I’ll take that, {name}.',
  'You say that to everyone, {name}.',
  'That’s going on the fridge.',
  'I’m here all week.',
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
  'There’s a plant in this studio. It likes the slow ones.',
  'If you know the words, go ahead. I never do.',
  'No contests, no prizes. Just the next song.',
  'A little louder is fine. I’ll say it was me.',
  'I’d dance, but the headphones only reach so far.',
  'This is the part where I say something wise. Moving on.',
  'I’ve been looking forward to the next one since the last one.',
  'My mug says “quiet, please.” Nobody reads it.',
];

/**
 * These need the caller's name as {listener}.
 */
export const callerLines = [
  'We’ve got {listener} on the line!',
  '{listener}, you’re on the air.',
  'Hey {listener}, good to hear from you.',
];
/**
 * For a caller without a name. There is nothing to fill in, so they hold up when nothing is known
 * of who is calling.
 */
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
/**
 * None names the trouble or guesses at it, so they suit a small sorrow as well as a great one.
 * Keep jokes out of this list.
 */
export const sorryLines = [
  'I’m sorry. Stay as long as you like, we’ll keep the music going.',
  'That sounds hard. I’m glad you told us.',
  'I’m sorry to hear that. We’re here, and so are the songs.',
];
/** For what takes more than a script. */
export const cannotLines = [
  'That one’s beyond me today. Songs, reminders and notes, those I can do.',
  'I wish I could. Ask me for a song, or to remind you of something.',
];
/**
 * Both take up a wish for livelier music. They promise a mood and no particular song, so nothing
 * has to be found first.
 */
export const upbeatLines = [
  'Upbeat? I like your style. Let’s keep the energy up.',
  'More energy it is. Somebody move the coffee table.',
];
/**
 * These return a greeting and ask nothing back, since a caller in a scripted break can't reply.
 */
export const helloLines = [
  'Hello right back to you, and to everyone listening!',
  'Hi! You just made the studio a friendlier place.',
];
/**
 * These end a call when no song is announced, no requested song was found and no action is
 * planned. The time may be set in front: “It’s {time}. Thanks for calling. Back to the music.”
 */
export const callCloseLines = [
  'Thanks for calling. Back to the music.',
  'Call again any time. The music’s all yours.',
];

/**
 * Spoken before it is told whether the song was found, so none of them may promise that it will
 * play.
 */
export const requestOpeners = ['Great request.', 'One from the request line.', 'You asked for it.'];
/**
 * For requests that came from the app. They also open a focus from there, so neither mentions a
 * song.
 */
export const assistantRequestOpeners = [
  'Your assistant sent in a request.',
  'There’s a request here from your assistant.',
];
/**
 * There is no space before {by}, as the value brings it: with an artist it reads “{song} by
 * {artist} is up next”, without one just “{song} is up next”.
 */
export const requestFoundLines = [
  '{song}{by} is up next.',
  'I found it: {song}{by}, coming up.',
  'We have that one. {song}{by}, coming your way.',
];
/**
 * For a request that plays right after this break. The title is left out here, so that it isn't
 * said twice when the intro names it.
 */
export const requestNextLines = [
  'It’s coming right up.',
  'You won’t have to wait for it.',
  'And as it happens, it’s the very next one.',
];
/**
 * {query} is what was asked for and not a known title, so it has to fit behind “looked for” and
 * “No luck with”. These come last, when the song was neither found nor on an offline device.
 */
export const requestMissingLines = [
  'I looked for {query}, but it isn’t in your music yet. Add it to your library and we’ll spin it.',
  'No luck with {query}. It’s not in your music yet, but add it and it’s on.',
];
