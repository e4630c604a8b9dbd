package com.tamboru.printer

import android.app.Notification
import android.app.NotificationChannel
import android.app.NotificationManager
import android.app.PendingIntent
import android.app.Service
import android.content.Context
import android.content.Intent
import android.os.Build
import android.os.IBinder
import android.os.PowerManager
import com.facebook.react.ReactApplication
import com.facebook.react.bridge.Arguments
import com.facebook.react.jstasks.HeadlessJsTaskConfig
import com.facebook.react.jstasks.HeadlessJsTaskContext

private const val CHANNEL = "connection"
private const val NOTICE_ID = 1

/** The headless task that `src/platform/printer.android.ts` registers. */
private const val TASK = "KeepAlive"

fun startKeepAlive(context: Context): Boolean =
  context.startService(Intent(context, KeepAliveService::class.java)) != null

fun stopKeepAlive(context: Context): Boolean =
  context.stopService(Intent(context, KeepAliveService::class.java))

/**
 * Keeps the app working behind other apps and with the screen off. Without a notice, Android ends an app that is out of
 * sight, and its live messages with it. Without a headless task, React Native stops the timers of JavaScript there.
 */
class KeepAliveService : Service() {
  private val reactHost by lazy { (application as ReactApplication).reactHost }
  private val wakeLock by lazy {
    (getSystemService(Context.POWER_SERVICE) as PowerManager)
      .newWakeLock(PowerManager.PARTIAL_WAKE_LOCK, "$packageName:keepAlive")
  }
  private var endTask = {}
  private val beforeReload = { endTask() }

  override fun onBind(intent: Intent?): IBinder? = null

  override fun onCreate() {
    super.onCreate()
    // Android may refuse, and would end the app for an error that is thrown here. Behind another app it refuses a
    // second call, so `onStartCommand` doesn't make one.
    runCatching { startForeground(NOTICE_ID, notice()) }.onFailure { stopSelf() }
    wakeLock.acquire()
    reactHost?.addBeforeDestroyListener(beforeReload)
  }

  override fun onStartCommand(intent: Intent?, flags: Int, startId: Int): Int {
    startTask()
    return START_NOT_STICKY
  }

  override fun onDestroy() {
    reactHost?.removeBeforeDestroyListener(beforeReload)
    endTask()
    wakeLock.release()
    super.onDestroy()
  }

  /** Starts the task anew each time, since JavaScript may have been loaded anew. */
  private fun startTask() {
    endTask()
    val tasks = HeadlessJsTaskContext.getInstance(reactHost?.currentReactContext ?: return)
    val config = HeadlessJsTaskConfig(TASK, Arguments.createMap(), isAllowedInForeground = true)
    val id = tasks.startTask(config)
    endTask = { tasks.finishTask(id) }
  }

  private fun notice(): Notification {
    val appName = applicationInfo.loadLabel(packageManager).toString()
    val openApp = packageManager.getLaunchIntentForPackage(packageName) ?: Intent()
    return noticeBuilder(appName)
      .setContentTitle(appName)
      .setSmallIcon(appIcon() ?: android.R.drawable.stat_notify_sync_noanim)
      .setContentIntent(PendingIntent.getActivity(this, 0, openApp, PendingIntent.FLAG_IMMUTABLE))
      .setOngoing(true)
      .build()
  }

  /** The icon of all the app's notifications. `app.json` names it, so this module can't know its number. */
  private fun appIcon(): Int? =
    resources.getIdentifier("notification_icon", "drawable", packageName).takeIf { it != 0 }

  @Suppress("DEPRECATION")
  private fun noticeBuilder(channelName: String): Notification.Builder {
    if (Build.VERSION.SDK_INT < 26) return Notification.Builder(this)
    val manager = getSystemService(Context.NOTIFICATION_SERVICE) as NotificationManager
    manager.createNotificationChannel(
      NotificationChannel(CHANNEL, channelName, NotificationManager.IMPORTANCE_LOW),
    )
    return Notification.Builder(this, CHANNEL)
  }
}
