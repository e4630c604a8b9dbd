/*
 * Checks which topic a message type gets, and which topics reach a terminal with a given tag.
 */
import { classifyWsTopic, shouldDeliverToTag } from "./topics";

// Several types match more than one rule, so these cases fix the order of the rules:
// "queue_ticket" is for the kitchen because that rule comes before the one for queues.
test.each([
  ["READY", "call"],
  ["call_center_ticket", "call"],
  ["recall", "generic"],
  ["readymade", "generic"],
  ["MENU_SOLDOUT", "generic"],
  ["customer_display", "generic"],
  ["incoming_call", "online-order"],
  ["ORDER_STATUS", "online-order"],
  ["NEW_SELF_ORDER", "online-order"],
  ["payment_ready", "display"],
  ["queue_ticket", "kitchen"],
  ["order-accepted", "kitchen"],
  ["queue_order", "queue"],
  ["session_ready", "session"],
  ["Shift.TakeOver", "session"],
  [null, "generic"],
])("the topic of %s is %s", (type, topic) => {
  expect(classifyWsTopic(type)).toBe(topic);
});

test.each([
  ["kasir", ["session", "online-order", "generic"]],
  ["dapur", ["session", "kitchen", "generic"]],
  ["full_access", ["session", "kitchen", "online-order", "generic"]],
  ["view_pelanggan", ["session", "call", "display"]],
  ["view_queue", ["session", "call", "queue"]],
  ["toString", ["session"]],
])("a terminal with the tag %s gets the topics %j", (tag, topics) => {
  // One type for each topic, in the order of the rules. The expected lists follow this order.
  // "toString" is a name that plain objects inherit, so it must not pass for a known tag.
  const types = ["kick", "call", "cart", "kitchen", "queue", "order", "shift"];
  const delivered = types.filter((type) => shouldDeliverToTag(tag, type)).map(classifyWsTopic);
  expect(delivered).toEqual(topics);
});
