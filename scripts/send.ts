/** Sends an event to the devices of the running demo. */

const port = process.env.PORT || 4173;

const USAGE = `Which message? For example:

  npm run send -- '{"type": "SHIFT_NOTICE", "payload": {"message": "Closing at nine"}}'
  npm run send -- '{"type": "NEW_SELF_ORDER", "payload": {"tableNo": 4, "orderId": "A17"}}'
  npm run send -- '{"type": "call", "terminalId": "11", "payload": {"ticket": "A17"}}'

With a "terminalId" or a "branchId" it goes to the event stream of that terminal or branch too.`;

async function sendEvent(message: string): Promise<void> {
  const response = await fetch(`http://127.0.0.1:${port}/demo/events`, {
    method: "POST",
    body: message,
  }).catch(() => {
    throw new Error(`Nothing answers on port ${port}. Start the demo first: npm start`);
  });
  if (!response.ok) throw new Error(`That is no message. ${USAGE}`);
}

const [message] = process.argv.slice(2);
(message ? sendEvent(message) : Promise.reject(new Error(USAGE))).catch((error: Error) => {
  console.error(error.message);
  process.exitCode = 1;
});
